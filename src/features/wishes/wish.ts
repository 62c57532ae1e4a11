// A wish on the wish wall, as the app and the service both know it.
import { shape, text } from '@/api/read';

export const readWish = shape({ avatar: text, nickName: text, content: text });
export type Wish = ReturnType<typeof readWish>;

export const longestWish = 15;

/** Cuts a text to the length of a wish. A character outside the basic plane, such as an emoji, counts as one. */
export const cutToWish = (typed: string): string => Array.from(typed).slice(0, longestWish).join('');
