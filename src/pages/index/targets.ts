// Where the pictures of the home tab lead: banners, the advertising space and the pop-up share their kinds.
import { checkLogin } from '@/components/actions/checkLogin';
import { openCustomerService, tellNoServices } from '@/components/actions/customerService';
import { enterCourse, openCoursePackage } from '@/features/lessons/enrolment';
import { openMiniProgram } from '@/components/actions/miniProgram';
import { isPageUrl, push, relaunch } from '@/shell';
import { settings } from '@/settings';
import { pageUrl } from '@/utils/pageUrl';
import { addPopData } from './homeApi';
import type { PopUp, Target } from './homeRecords';

/** Gives whether the student went there. */
type Opener = (target: Target, showBtn: boolean) => Promise<boolean>;

/**
 * Picks what to do by the target's goType. Each entry reads only the fields its kind needs: the
 * course kinds take courseId, the rest path or nothing. 'app' and 'appNoToken' give false for a
 * path that is no page of the app, so nothing is opened then.
 */
const openers = new Map<string, Opener>([
  ['app', async ({ path }) => isPageUrl(path) && relaunch(path)],
  ['appNoToken', async ({ path }) => isPageUrl(path) && push(path)],
  ['applet', ({ ghId, path }) => openMiniProgram({ id: ghId, path }, tellNoServices)],
  ['link', ({ path }) => push(pageUrl('/pages/webview/webview', { url: path }))],
  ['kefu', () => openCustomerService().then(() => true)],
  ['coursePackage', ({ courseId }, showBtn) => openCoursePackage(courseId, showBtn)],
  ['appCourse', ({ courseId }, showBtn) => enterCourse(courseId, showBtn)],
]);

async function open(target: Target, showBtn: boolean): Promise<boolean> {
  try {
    // The await has to stand inside the try, or a rejected opener would pass the catch by. A
    // goType without an entry yields undefined, which becomes false.
    return (await openers.get(target.goType)?.(target, showBtn)) ?? false;
  } catch (error) {
    console.info('跳转失败', error);
    return false;
  }
}

/** Follows a banner or the advertising space. */
export async function goQcb(target: Target, showBtn: boolean): Promise<void> {
  // 'app' is the one kind held back for guests here.
  const needsLogin = target.goType === 'app';
  if (needsLogin && !checkLogin({ title: '提示', content: '登录后才能使用该功能！' })) return;
  await open(target, showBtn);
}

/** Follows the pop-up, and tells the service so. */
export async function goPopInfo(popUp: PopUp, showBtn: boolean): Promise<void> {
  const { goType, goPath } = popUp;
  // Such a pop-up ends here: nothing is opened and no click is recorded.
  if (goType === 'appNoToken') return;
  // goPath fills both fields because its meaning depends on the kind: with 'appCourse' and goPath
  // '12', courseId '12' is read and path is ignored.
  const target = { goType, path: goPath, ghId: settings.miniProgramId, courseId: goPath };
  if (!(await open(target, showBtn))) return;
  await addPopData(popUp).catch((error: unknown) => console.info('弹窗点击未能记录', error));
}
