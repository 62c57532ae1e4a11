// What the detail sheet says about a question: its options, its automatic warnings and its place in the book.
import { placeholderStem, sufficiencyForm, type ProofQuestion } from '@/features/staff/proofreading';
import { optionLetters } from '@/questions/bank/question';
import { formatMathDifficulty } from './mathDifficulty';

const fixedOptions = [
  { letter: 'A', content: '条件（1）充分，但条件（2）不充分。' },
  { letter: 'B', content: '条件（2）充分，但条件（1）不充分。' },
  { letter: 'C', content: '条件（1）和（2）单独都不充分，但条件（1）和条件（2）联合起来充分。' },
  { letter: 'D', content: '条件（1）充分，条件（2）也充分。' },
  { letter: 'E', content: '条件（1）和（2）单独都不充分，条件（1）和条件（2）联合起来也不充分。' },
];

export const hasFigure = ({ figureHandleType }: ProofQuestion): boolean =>
  figureHandleType.startsWith('含图');

/** `areFixed` is true when the shared options of the data-sufficiency form stand in for stored ones. */
export function optionsOf(question: ProofQuestion) {
  const stored = optionLetters
    .map((letter) => ({ letter, content: question[`select${letter}`] }))
    .filter(({ content }) => content !== '');
  const areFixed = stored.length === 0 && question.queForm === sufficiencyForm;
  return { options: areFixed ? fixedOptions : stored, areFixed };
}

export function warnList(question: ProofQuestion): string[] {
  const warnings = {
    '题干为裁图占位，请补充原书题干或图片。': question.question === placeholderStem,
    '原题含图，请核对配图是否完整。': hasFigure(question),
    '选项为空，请核对原书或裁图。': optionsOf(question).options.length === 0,
    '解析为空。': question.analysis === '',
  };
  return Object.entries(warnings).flatMap(([warning, applies]) => (applies ? warning : []));
}

interface MetaField {
  label: string;
  field: keyof ProofQuestion;
  /** The field takes a whole row. */
  wide?: boolean;
}

const metaFields: MetaField[] = [
  { label: '所属篇册', field: 'bookSeries' },
  { label: '题目ID', field: 'id' },
  { label: '考点编号', field: 'pointCode' },
  { label: '原书题号', field: 'bookQueNo' },
  { label: '原书页码', field: 'bookPage' },
  { label: '原始题型', field: 'queForm' },
  { label: '难度', field: 'difficulty' },
  { label: '图形', field: 'figureHandleType' },
  { label: '章节', field: 'chapter', wide: true },
  { label: '小节', field: 'section', wide: true },
  { label: '考点', field: 'examPoints', wide: true },
  { label: '备注', field: 'remark', wide: true },
];

function shownValue(question: ProofQuestion, field: MetaField['field']): string {
  const value = question[field] ?? '';
  if (value === '') return '—';
  if (field === 'difficulty') return formatMathDifficulty(value);
  return typeof value === 'string' ? value : JSON.stringify(value);
}

export const sourceOf = (question: ProofQuestion) =>
  metaFields
    .filter(({ field }) => field !== 'remark' || question.remark !== '')
    .map((meta) => ({ ...meta, value: shownValue(question, meta.field) }));
