// The sample student's course 201 as she has it when the store would still refund it.
import { members } from '@server/plan/supervisor/members';
import type { RecordStore } from '@server/records';
import { orders } from '@server/store/orderRecords';

/** The order of the course. */
export const courseOrder = 13;

/** Dates the payment to yesterday, and takes away the study supervisor, who opens the course to her as well. */
export function makeReturnable(store: RecordStore): void {
  store.of(orders).change(courseOrder, { paidAt: Date.now() - 24 * 3_600_000 });
  store.of(members).removeNaming(['userOpenid'], 'qrv100001');
}
