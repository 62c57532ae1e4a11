// Some navigations have to wait for a request first, and the student may move on before its response arrives.
import { pages } from '@/shell';

let latest = 0;

/** The returned function tells whether the navigation is still wanted: no other has begun, and no other page opened. */
export function beginNavigation(): () => boolean {
  const navigation = ++latest;
  const page = pages().at(-1);
  return () => navigation === latest && pages().at(-1) === page;
}
