// The records of the older math assistant, as the app and the service share them.
import { finite, number, shape, text } from '@/api/read';

/** The account that stands for the assistant in its conversation and messages. */
export const mathBot = { openid: 'qrv_math', name: 'Quorvi数学AI' } as const;

/** The `gptType` of its count and the `chatClass` of its conversation. */
export const MATH_ASSISTANT = 2;

export const MATH_USES_A_DAY = 3;

export const readMathMessage = shape({
  id: number,
  sessionIds: text,
  fromOpenid: text,
  fromName: text,
  createTimer: number,
  content: text,
  type: number,
  ifRight: finite,
});
export type MathMessage = ReturnType<typeof readMathMessage>;

/** `gptNum` is the number of questions that are left today. */
export const readMathCount = shape({ id: number, userOpenid: text, gptNum: number, gptType: number });
export type MathCount = ReturnType<typeof readMathCount>;
