// The requests of the enrolment review.
import { readPage } from '@/api/pages';
import { flag, list, listOf, number, record, shape, text, withRest } from '@/api/read';
import { planUrl } from '@/api/roots';
import { isNewId, service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { ToDateTime } from '@/utils/dateUtils';

const plan = service(planUrl);

export const pageSize = 10;

/** The tabs in their order, each with its `checkStatus`. */
export const reviewStates = { 审核通过: 3, 未审核: 1, 不通过: 2 };

const readEnrolment = withRest(
  shape({ id: number, courseName: text, userOpenid: text, handleRemark: text, buyVoucher: listOf(text) }),
);
export type Enrolment = ReturnType<typeof readEnrolment>;

const readCourse = shape({
  id: number,
  name: text,
  courseImg: (pictures) => text(record(list(pictures)[0]).url),
});
type Course = ReturnType<typeof readCourse>;

const readPackage = shape({ id: number, name: text, courseListDaos: listOf(readCourse) });

export const offerKinds = ['单科', '套课'] as const;
export type OfferKind = (typeof offerKinds)[number];

/** A single course or a package, with the courses that it opens. */
export interface Offer {
  kind: OfferKind;
  id: number;
  name: string;
  courses: Course[];
}

export interface Addition {
  userOpenid: string;
  handleRemark: string;
  offer: Offer;
  /** A package is recorded with the time at which it was chosen. */
  chosenAt: string;
}

export const fetchEnrolments = async (page: number, filter: { userOpenid: string; checkStatus: number }) =>
  readPage(await plan.post(`/api/teach/userEntry/pageItems/${page}/${pageSize}`, filter), readEnrolment);

export async function fetchOffers(page: number, { kind, name }: { kind: OfferKind; name: string }) {
  if (kind === '单科') {
    const data = await plan.get(`/api/teach/courseList/pageItems/${page}/${pageSize}`, {
      name,
      courseType: '',
    });
    return readPage(data, (sent): Offer => {
      const course = readCourse(sent);
      return { kind, id: course.id, name: course.name, courses: [course] };
    });
  }
  const data = await plan.get(`/api/teach/courseListMultiple/pageByWeb/${page}/${pageSize}`, { name });
  return readPage(data, (sent): Offer => {
    const { courseListDaos, ...offer } = readPackage(sent);
    return { kind, ...offer, courses: courseListDaos };
  });
}

const approval = (handleTime = ToDateTime()) => ({
  checkStatus: reviewStates.审核通过,
  handleOpenid: currentOwner(),
  handleTime,
});

export function addEnrolments({ offer, chosenAt, ...typed }: Addition): Promise<unknown> {
  const isPackage = offer.kind === '套课';
  const records = offer.courses.map(({ id, name, courseImg }) => ({
    courseId: id,
    courseName: name,
    courseImg,
    ...typed,
    ...approval(isPackage ? chosenAt : undefined),
  }));
  const owner = currentOwner();
  return isPackage
    ? plan.post('/api/teach/userEntry/addBatch', records, { owner, accepts: flag })
    : plan.post('/api/teach/userEntry/add', records[0], { owner, accepts: isNewId });
}

export const approveEnrolment = (edited: Enrolment) =>
  plan.put(
    '/api/teach/userEntry/updateById',
    { ...edited, userOpenid: edited.userOpenid.trim(), ...approval() },
    { owner: currentOwner(), accepts: flag },
  );

export const removeEnrolment = ({ id }: Enrolment) =>
  plan.delete(`/api/teach/userEntry/removeById/${id}`, {}, { accepts: flag });
