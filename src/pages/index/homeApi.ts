// The calls of the home tab. Its content is open to everyone: an account is named there, not proved.
import { list, number, record, text } from '@/api/read';
import { planUrl, systemUrl } from '@/api/roots';
import { service, userHeader } from '@/api/service';
import { isSignedIn, readUser } from '@/api/user';
import { storage } from '@/platform/storage';
import { readDate } from '@/utils/dateUtils';
import { categoryOfTab, type Category, type Tab } from './categories';
import {
  readBanner,
  readLists,
  readPopUp,
  type Banner,
  type Course,
  type Lists,
  type LiveClass,
  type PopUp,
} from './homeRecords';

const openSystem = service(systemUrl, { login: false });
const openPlan = service(planUrl, { login: false });
const signedSystem = service(systemUrl);
const signedPlan = service(planUrl);

/** The page shows by itself what it waits for. */
const quietly = { showLoading: false };

const userOpenid = () => (isSignedIn() ? readUser().userOpenid : '');

/** Any answer of the service will do. */
export const probe = () =>
  openSystem.get('/api/noToken/config/getById/10', {}, { ...quietly, timeout: 8000 });

export async function getCourseLists(category: Category, tab: Tab): Promise<{ code: number; lists: Lists }> {
  const [path, asked] =
    tab === '推荐'
      ? ['getAppRecommendCourse', { largeCategory: category }]
      : ['getAppTabCourse', { largeCategory: categoryOfTab(tab, category), tabs: tab }];
  const sent = { ...asked, userOpenid: userOpenid() };
  const { code, data } = await openPlan.get(`/api/noToken/teach/${path}`, sent, quietly);
  return { code, lists: readLists(data) };
}

/** Undefined when the service has none to give. */
export async function getLunboBanner(): Promise<{ lunbo: Banner[]; advertisingSpace: Banner } | undefined> {
  const { code, data } = await openSystem.get('/api/noToken/config/getById/10', {}, quietly);
  const { lunbo, advertisingSpace } = record(record(data).context);
  return code === 200
    ? { lunbo: list(lunbo).map(readBanner), advertisingSpace: readBanner(advertisingSpace) }
    : undefined;
}

export async function getAppPop(): Promise<PopUp | undefined> {
  const { data } = await openSystem.get('/api/noToken/appIndexPop/getAppPop', {}, quietly);
  return readPopUp(data);
}

/** Tells that the student followed a pop-up. */
export const addPopData = ({ id, goType }: PopUp) =>
  openSystem.post(
    '/api/noToken/appIndexPopData/add',
    { popId: id, userOpenid: userOpenid(), goType },
    quietly,
  );

/** Lets the service push messages for this account to this phone. */
export const addCidById = (clientid: string) =>
  signedSystem.get(
    `/api/sys/user/addCidById/${Math.trunc(readUser().id)}/${encodeURIComponent(clientid)}`,
    {},
    quietly,
  );

/** Undefined when the service does not tell. */
export async function getUnReadChatNum(): Promise<number | undefined> {
  const path = '/api/system/msgCenter/getUnReadChatNum';
  const { code, data } = await signedSystem.get(path, { userOpenid: userOpenid() }, quietly);
  return code === 200 ? number(data) : undefined;
}

/** Whether the student may enter the course. */
export async function isAdmitted(courseId: number | string): Promise<boolean> {
  const { data } = await signedPlan.get('/api/teach/userEntry/getUserRecord', {
    courseId,
    userOpenid: userOpenid(),
  });
  return ['审核通过', '无需审核'].includes(text(record(data).checkStatus));
}

/** Enrols the student in a free course; false when the service refused. */
export async function claimCourse({ id, name, courseImg }: Course): Promise<boolean> {
  const entry = { courseId: id, courseName: name, courseImg, userOpenid: userOpenid(), checkStatus: 0 };
  const { data } = await signedPlan.post('/api/teach/userEntry/add', entry, {
    ...quietly,
    header: userHeader(),
  });
  return number(data) > 0;
}

/** Asks for a reminder of a live class; false when the service refused. */
export async function bookLive(live: LiveClass): Promise<boolean> {
  const { cid } = readUser();
  const { roomId, stuCode } = live.courseRoom;
  const booking = {
    videoId: live.id,
    courseId: live.courseId,
    roomId,
    stuCode,
    ifFree: live.ifFree,
    videoName: live.name,
    userOpenid: userOpenid(),
    // The service writes these words where it knows no phone.
    cid: ['', 'null', 'wxnull'].includes(cid) ? (storage.get('clientid') ?? '') : cid,
    pushTime: readDate(`${live.startTime}:00`).getTime(),
  };
  const { data } = await signedPlan.post('/api/teach/videoPush/add', booking, {
    ...quietly,
    header: userHeader(),
  });
  return number(data) > 0;
}

/** The video vendor's own answer, which travels as JSON text: code 0 with a token, 1 when there is no such recording. */
export async function getBjyPlayBackToken(live: LiveClass): Promise<{ code: number; token: string }> {
  const { roomId, sessionId } = live.courseRoom;
  const path = '/api/teach/courseVideo/getBjyPlayBackToken';
  const { code, data } = await signedPlan.get(path, { roomId, sessionId });
  if (code !== 200) throw new Error(`No playback token: code ${code}.`);
  const answer: unknown = JSON.parse(text(data));
  return { code: number(record(answer).code), token: text(record(record(answer).data).token) };
}

/** The record of a member of the study supervisor, as the service keeps it; empty for everyone else. */
export async function getSupervisorMember(): Promise<Record<string, unknown>> {
  const path = '/api/aiSupervisor/user/getOneByUserOpenid';
  const { data } = await signedPlan.get(path, { userOpenid: userOpenid() });
  return record(data);
}

/** Signs the web page in that shows this code; false when the service refused. */
export async function confirmWebLogin(uuidStr: string): Promise<boolean> {
  const path = '/user/login/webStudyLoginAppQrCode';
  const { code, data } = await signedSystem.get(path, { userOpenid: userOpenid(), uuidStr });
  return code === 200 && data !== null && data !== undefined;
}
