// The past papers of a subject, with the mean score and the student's own score.
import { finite, record, text } from '@/api/read';
import { lacksLogin, LOGIN_EXPIRED, Refusal } from '@/api/refusal';
import { currentOwner } from '@/api/user';
import { practiceRequest } from '@/questions/bank/practiceApi';
import { longestName } from '@/questions/papers/truePaper';
import { type TrueSubjectCode } from '@/questions/papers/trueSubjects';
import { mulPrecision } from '@/utils/decimalUtils';

/**
 * The satisfies clause makes the compiler demand a label for each TrueSubjectCode, while as const
 * keeps the labels as literal types.
 */
export const TRUE_EXAM_SUBJECTS = {
  gzLogicActual: '管综逻辑',
  gzMathActual: '管综数学',
  jzLogicActual: '经综逻辑',
} as const satisfies Record<TrueSubjectCode, string>;

const levels = ['简单', '中等', '难'] as const;

export interface TrueExamRow {
  name: string;
  meanText: string;
  scoreText: string;
  /** The scores leave the written answers out, because nobody marks them. */
  countsChoicesOnly: boolean;
  /** Whether the student has a score, which may be 0. */
  completed: boolean;
  level: (typeof levels)[number] | undefined;
}

/**
 * Absent, unreadable and negative scores all become undefined. A real 0 is kept, so the two cases
 * must not be merged with a truthiness test.
 */
function readScore(value: unknown): number | undefined {
  const score = finite(value);
  return score !== undefined && score >= 0 ? score : undefined;
}

/**
 * Rounds to one decimal through tenths: 70.46 becomes 704.6, then 705, then 70.5. A whole score
 * such as 70 shows no decimal.
 */
const scoreText = (score: number | undefined): string =>
  score === undefined ? '—' : String(Math.round(mulPrecision(score, 10)) / 10);

/**
 * The map is keyed by trimmed name and keeps insertion order, so rows stay in the order of the
 * reply and the first of two equal names wins.
 */
export function normalizeTrueExamList(reply: unknown): TrueExamRow[] {
  if (!Array.isArray(reply)) throw new Error('真题列表加载失败，请重试');
  const byName = new Map<string, TrueExamRow>();
  for (const { paperName, meanPaperScore, userScore, overallIsUp, level } of reply.map(record)) {
    const name = typeof paperName === 'string' ? paperName.trim() : '';
    if (!name || name.length > longestName || byName.has(name)) continue;
    const [mean, own] = [readScore(meanPaperScore), readScore(userScore)];
    // A mean of 0 counts as no scores, so it hides the level just as an absent mean does.
    byName.set(name, {
      name,
      meanText: scoreText(mean),
      scoreText: scoreText(own),
      countsChoicesOnly: finite(overallIsUp) === 0,
      completed: own !== undefined,
      // Without any scores, the difficulty would only be a guess.
      level: mean ? levels.find((known) => known === text(level)) : undefined,
    });
  }
  return [...byName.values()];
}

export async function fetchTrueExams(subject: TrueSubjectCode): Promise<TrueExamRow[]> {
  const userOpenid = currentOwner();
  if (!userOpenid) throw new Refusal('请登录后查看真题', { code: LOGIN_EXPIRED });
  const path = '/api/essay/correctConfig/getTrueTestByUserOpenidAndSubject';
  try {
    return normalizeTrueExamList(await practiceRequest('get', path, { subject, userOpenid }));
  } catch (failure) {
    // A login failure passes through unchanged so that callers can still recognise it. Other
    // failures, including a reply that is no list, get one message and keep their cause.
    throw lacksLogin(failure) ? failure : new Error('真题加载失败', { cause: failure });
  }
}
