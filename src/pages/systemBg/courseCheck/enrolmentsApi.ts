// The requests of the enrolment review.
import { attemptQuery, type Attempt } from '@/api/attempt';
import { readPage } from '@/api/pages';
import { flag, listOf, maybe, number, record, shape, text, withRest } from '@/api/read';
import { planUrl } from '@/api/roots';
import { isNewId, service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { ToDateTime } from '@/utils/dateUtils';

const plan = service(planUrl);

export const pageSize = 10;

/** The tabs in their order, each with its `checkStatus`. */
export const reviewStates = { 审核通过: 3, 未审核: 1, 不通过: 2 };

const readEnrolment = withRest(
  shape({
    id: number,
    courseName: text,
    userOpenid: text,
    handleRemark: text,
    buyVoucher: listOf(text),
    /** The version of the account, the remark and the state. */
    version: text,
  }),
);
export type Enrolment = ReturnType<typeof readEnrolment>;

/** What staff can change in an enrolment. */
export const readReview = shape({ userOpenid: text, handleRemark: text });
export type Review = ReturnType<typeof readReview>;

const readCourse = shape({
  id: number,
  name: text,
  /** The service sends a list of pictures. The app keeps the address of the first one. */
  courseImg: (sent) => (Array.isArray(sent) ? text(record(sent[0]).url) : text(sent)),
});

const readPackage = shape({ id: number, name: text, courseListDaos: listOf(readCourse) });

export const offerKinds = ['单科', '套课'] as const;
export type OfferKind = (typeof offerKinds)[number];

/** A single course or a package, with the courses that it opens. */
const readOffer = shape({
  kind: (sent): OfferKind => (sent === '套课' ? '套课' : '单科'),
  id: number,
  name: text,
  courses: listOf(readCourse),
});
export type Offer = ReturnType<typeof readOffer>;

export const readAddition = shape({
  userOpenid: text,
  handleRemark: text,
  offer: maybe(readOffer),
  /** A package is recorded with the time at which it was chosen. */
  chosenAt: text,
});
export type Addition = ReturnType<typeof readAddition>;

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

export function addEnrolments({
  offer,
  userOpenid,
  handleRemark,
  chosenAt,
  ...attempt
}: Addition & Attempt): Promise<unknown> {
  const isPackage = offer?.kind === '套课';
  const records = (offer?.courses ?? []).map(({ id, name, courseImg }) => ({
    courseId: id,
    courseName: name,
    courseImg,
    userOpenid,
    handleRemark,
    ...approval(isPackage ? chosenAt : undefined),
  }));
  const owner = currentOwner();
  return isPackage
    ? plan.post(`/api/teach/userEntry/addBatch?${attemptQuery(attempt)}`, records, { owner, accepts: flag })
    : plan.post(`/api/teach/userEntry/add?${attemptQuery(attempt)}`, records[0], { owner, accepts: isNewId });
}

export const approveEnrolment = (enrolment: Enrolment, review: Review) =>
  plan.put(
    '/api/teach/userEntry/updateById',
    { ...enrolment, ...review, ...approval() },
    { owner: currentOwner(), accepts: flag },
  );

export const removeEnrolment = ({ id, version }: Enrolment) =>
  plan.delete(`/api/teach/userEntry/removeById/${id}`, { version }, { accepts: flag });
