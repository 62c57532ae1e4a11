// Requests and reads a package of courses.
import { flag, isRecord, list, listOf, number, record, shape } from '@/api/read';
import { CannotOpen } from '@/api/refusal';
import { planUrl } from '@/api/roots';
import { service } from '@/api/service';
import { isSignedIn, readUser } from '@/api/user';
import { sum } from '@/utils/lists';
import { offerFields } from '../course';

const readContained = shape({
  ...offerFields,
  // The entry may come as a record or as a flag; a record of any content, even an empty one, means
  // enrolled.
  userEntry: (entry) => isRecord(entry) || flag(entry),
  /** The student has the course, even if she has taken it off her list. */
  isOwned: flag,
});
export type ContainedCourse = ReturnType<typeof readContained>;

/**
 * Cuts off the fraction of one course: '12.5' gives 12 and 2.9 gives 2. Text that does not start
 * with a number counts as 0.
 */
const wholeHours = ({ courseHour }: Record<string, unknown>) =>
  typeof courseHour === 'string' ? Number.parseInt(courseHour) || 0 : Math.trunc(number(courseHour));

const readPackage = shape({
  ...offerFields,
  courseListDaos: listOf(readContained),
  // Adds up the hours of the contained courses, not a total sent with the package. It stands after
  // the spread, so it wins over a field of the same name there.
  courseHour: (_, { courseListDaos }) =>
    sum(list(courseListDaos).map((course) => wholeHours(record(course)))),
});

export async function fetchPackage(id: string) {
  // Fails before a request is made, since an empty id would leave the path without its last part.
  if (!id) throw new CannotOpen('课程参数无效，请返回重新进入');
  const path = `/api/noToken/courseListMultiple/getByIds/${encodeURIComponent(id)}`;
  const userOpenid = isSignedIn() ? readUser().userOpenid : '';
  return readPackage(
    await service(planUrl, { login: false }).get(path, { userOpenid }, { accepts: isRecord }),
  );
}
