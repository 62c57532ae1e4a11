// What the detail sheet says about a question: its options, its automatic warnings and its place in the book.
import { placeholderStem, sufficiencyForm, type ProofQuestion } from '@/features/staff/proofreading';
import { optionLetters } from '@/questions/bank/question';
import { sufficiencyOptions } from '@/questions/bank/sufficiencyOptions';
import { formatMathDifficulty } from './mathDifficulty';

/**
 * Each option keeps its own letter, so an empty B leaves A and C and does not turn C into B. Only
 * the empty text counts as missing.
 */
const filledOptions = (source: typeof sufficiencyOptions) =>
  optionLetters
    .map((letter) => ({ letter, content: source[`select${letter}`] }))
    .filter(({ content }) => content !== '');

/**
 * Only the beginning is compared, so whatever follows these two characters makes no difference.
 */
export const hasFigure = ({ figureHandleType }: ProofQuestion): boolean =>
  figureHandleType.startsWith('含图');

/** `areFixed` is true when the shared options of the data-sufficiency form stand in for stored ones. */
export function optionsOf(question: ProofQuestion) {
  // A single stored option is enough to keep the fixed ones out, so the two sets are never mixed.
  const stored = filledOptions(question);
  const areFixed = stored.length === 0 && question.queForm === sufficiencyForm;
  return { options: areFixed ? filledOptions(sufficiencyOptions) : stored, areFixed };
}

/**
 * The warnings appear in the order in which they are written here. Fixed options count as options,
 * so a data-sufficiency question without stored ones gets no warning about them.
 */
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

/**
 * The sheet's fields follow this order.
 */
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

/**
 * Null, a missing value and the empty text all become a dash, but a 0 is kept. Difficulty is
 * handled before the general case, because a 5 would otherwise be shown as "5" and not as stars.
 */
function shownValue(question: ProofQuestion, field: MetaField['field']): string {
  const value = question[field] ?? '';
  if (value === '') return '—';
  if (field === 'difficulty') return formatMathDifficulty(value);
  return typeof value === 'string' ? value : JSON.stringify(value);
}

/**
 * An empty remark loses its row, whereas the other empty fields keep theirs with a dash.
 */
export const sourceOf = (question: ProofQuestion) =>
  metaFields
    .filter(({ field }) => field !== 'remark' || question.remark !== '')
    .map((meta) => ({ ...meta, value: shownValue(question, meta.field) }));
