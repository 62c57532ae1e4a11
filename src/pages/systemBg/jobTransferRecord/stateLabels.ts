// The states of a transfer request, by the names that the filter and the cards show.
import { transferStates } from '@/features/essays/transfer';

export const stateLabels = {
  转让中: { isStatus: transferStates.pending, tone: 'blue' },
  已转让: { isStatus: transferStates.accepted, tone: 'green' },
  已退回: { isStatus: transferStates.returned, tone: 'wrong' },
} as const;
