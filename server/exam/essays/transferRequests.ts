// The stored requests to transfer a simple job. A job's `transferStatus` is derived from them and never stored, so it
// stays right when a deleted account takes its requests along.
import { transferStates, type TransferRequest } from '@/features/essays/transfer';
import type { Call } from '../../call';
import { kind } from '../../records';
import { sampleTransfers } from '../../samples/essays/deskRecords';

export const transfers = kind<TransferRequest>('jobTransfer', sampleTransfers, ['jobId']);

export const pendingTransferOf = (call: Call, jobId: number): TransferRequest | undefined =>
  call.records(transfers).find({ jobId, isStatus: transferStates.pending });

/** Returns the pending request of a simple job that can no longer be transferred. */
export function endPendingTransfer(call: Call, jobId: number): void {
  const request = pendingTransferOf(call, jobId);
  if (request) call.records(transfers).change(request.id, { isStatus: transferStates.returned });
}
