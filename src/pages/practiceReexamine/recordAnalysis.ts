// Opens the analyses of a stored practice from its report.
import { toast } from '@/platform/dialogs';
import { reexamineTexts } from '@/questions/reexamine/kinds';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';

const open = (param: { doQueId: string; index: number; tabindex: number; type: 'all' | 'error' }) =>
  push(pageUrl('/pages/practiceReexamine/queAnalysis/queAnalysis', { param }));

export const lookAnalysisQue = (doQueId: string, { index, child }: { index: number; child: number }) =>
  open({ doQueId, index, tabindex: child, type: 'all' });

/** Opens the first of the wrongly answered questions, whose indexes are given. */
export const lookErrorAnalysis = (doQueId: string, [index]: number[]) =>
  index === undefined ? toast(reexamineTexts.allRight) : open({ doQueId, index, tabindex: 0, type: 'error' });
