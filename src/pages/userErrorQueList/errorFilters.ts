// The filters and sort orders of the error book, with the values that are sent to the service.
import type { BankSubject } from '@/questions/bank/subjects';

const corrections = new Map([
  ['全部', null],
  ['已订正', 1],
  ['未订正', 0],
]);
const kinds = ['真题', '外录题'];
const orders = ['做错时间降序', '做错时间升序', '做错次数多', '做错次数少', '知识点顺序'];

export const filters = [
  { field: 'chapter', name: '章节' },
  { field: 'correction', name: '订正状态', choices: [...corrections.keys()] },
  { field: 'kind', name: '题目类型', choices: kinds, columns: 2 },
  { field: 'order', name: '排序', choices: orders, whole: true },
] as const;

export const firstChoice = { section: '', correction: '未订正', kind: '', order: '' };

export const sentFilters = (
  { secondLevel }: BankSubject,
  { section, correction, kind, order }: typeof firstChoice,
) => ({
  [secondLevel]: section,
  isUserInput: kind ? kinds.indexOf(kind) : null,
  isCorrect: corrections.get(correction) ?? null,
  rank: order ? orders.indexOf(order) : '',
});
