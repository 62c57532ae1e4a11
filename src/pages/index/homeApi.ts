// The calls of the home tab. Its content is open to everyone: an account is named there, not proved.
import { isRecord, listOf, record, shape } from '@/api/read';
import { planUrl, systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { isSignedIn, readUser } from '@/api/user';
import { categoryOfTab, type Category, type Tab } from './categories';
import { readBanner, readLists, readPopUp, type Lists, type PopUp } from './homeRecords';

const openSystem = service(systemUrl, { login: false });
const openPlan = service(planUrl, { login: false });
const signedSystem = service(systemUrl);
const signedPlan = service(planUrl);

const userOpenid = () => (isSignedIn() ? readUser().userOpenid : '');

/** Any answer of the service will do. */
export const probe = () => openSystem.reply('get', '/api/noToken/config/getById/10', {}, { timeout: 8000 });

export async function getCourseLists(category: Category, tab: Tab): Promise<Lists> {
  const [path, asked] =
    tab === '推荐'
      ? ['getAppRecommendCourse', { largeCategory: category }]
      : ['getAppTabCourse', { largeCategory: categoryOfTab(tab, category), tabs: tab }];
  const sent = { ...asked, userOpenid: userOpenid() };
  return readLists(await openPlan.get(`/api/noToken/teach/${path}`, sent, { accepts: isRecord }));
}

const readPictures = shape({ lunbo: listOf(readBanner), advertisingSpace: readBanner });

export const getLunboBanner = async () =>
  readPictures(record(await openSystem.get('/api/noToken/config/getById/10')).context);

export async function getAppPop(): Promise<PopUp | undefined> {
  return readPopUp(await openSystem.get('/api/noToken/appIndexPop/getAppPop'));
}

/** Tells that the student followed a pop-up. */
export const addPopData = ({ id, goType }: PopUp) =>
  openSystem.post('/api/noToken/appIndexPopData/add', { popId: id, userOpenid: userOpenid(), goType });

/** Lets the service push messages for this account to this phone. */
export const addCidById = (clientid: string) =>
  signedSystem.get(`/api/sys/user/addCidById/${Math.trunc(readUser().id)}/${encodeURIComponent(clientid)}`);

/** The record of a member of the study supervisor, as the service keeps it; empty for everyone else. */
export async function getSupervisorMember(): Promise<Record<string, unknown>> {
  const path = '/api/aiSupervisor/user/getOneByUserOpenid';
  return record(await signedPlan.get(path, { userOpenid: userOpenid() }, { indicator: true }));
}

/** Signs the web page in that shows this code. */
export async function confirmWebLogin(uuidStr: string): Promise<void> {
  const path = '/user/login/webStudyLoginAppQrCode';
  const accepts = (data: unknown) => data !== null && data !== undefined;
  await signedSystem.get(path, { userOpenid: userOpenid(), uuidStr }, { indicator: true, accepts });
}
