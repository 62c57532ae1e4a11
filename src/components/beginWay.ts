// Some ways on begin with a question to the service, and a student does not always wait for the answer.
import { pages } from '@/shell';

let latest = 0;

/** The returned function tells whether the way is still wanted: no other was begun, and no other page opened. */
export function beginWay(): () => boolean {
  const way = ++latest;
  const page = pages().at(-1);
  return () => way === latest && pages().at(-1) === page;
}
