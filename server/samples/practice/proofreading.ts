// How far the proofreading of the mathematics book has come.
import { checkStates, opinionParagraph } from '@/features/staff/proofreading';
import { mathBook } from '../../exam/banks/mathBook';
import type { Check } from '../../exam/banks/proofreading';

const opinions = [
  '公式与原书不一致，请核对',
  '选项顺序与原书不同\n解析第二步少了一个负号',
  '题干末尾缺少括号',
];

/** Every fourth question is sound and every seventh faulty. One of the first that are still open has a remark too. */
export function sampleChecks(): Check[] {
  return mathBook.slice(0, 70).flatMap(({ id }, index): Check[] => {
    const opinion = opinionParagraph(opinions[index % opinions.length] ?? '');
    if (index % 7 === 6) return [{ id, queId: id, oneCheck: checkStates.faulty, oneRemark: opinion }];
    if (index % 4 === 3) return [{ id, queId: id, oneCheck: checkStates.sound, oneRemark: '' }];
    return index === 1
      ? [{ id, queId: id, oneCheck: checkStates.pending, oneRemark: '录入时已按勘误表更正答案。' }]
      : [];
  });
}
