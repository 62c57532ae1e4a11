// The argument with which the daily plan opens the note timer and the weekly review.
import { maybe, number, shape, text } from '@/api/read';
import { jsonArg } from '@/utils/json';

const readTaskRef = shape({ id: number, sort: number, taskType: text, subject: text, weekDate: text });

/** Reads the task that the daily plan has named in a page's argument `param`. Returns undefined when there is none. */
export const taskIn = (param: string | undefined) => maybe(readTaskRef)(jsonArg(param));
