// Records which account uses which downloaded course. All accounts of a phone share the downloads, so deleting one
// account must keep the courses that the others use.
import { storage } from '@/platform/storage';

type Key = `qrv:downloads:${string}`;

const keyOf = (userOpenid: string): Key => `qrv:downloads:${JSON.stringify([userOpenid])}`;
const allKeys = () => storage.keys().filter((key): key is Key => key.startsWith('qrv:downloads:'));
const coursesIn = (key: Key) => storage.get(key) ?? [];

export function noteOwner(userOpenid: string, courseId: number): void {
  const key = keyOf(userOpenid);
  if (!coursesIn(key).includes(courseId)) storage.set(key, [...coursesIn(key), courseId]);
}

export function forgetOwners(courseId: number): void {
  for (const key of allKeys()) {
    storage.set(
      key,
      coursesIn(key).filter((id) => id !== courseId),
    );
  }
}

export const coursesOfOthers = (userOpenid: string): number[] =>
  allKeys()
    .filter((key) => key !== keyOf(userOpenid))
    .flatMap(coursesIn);
