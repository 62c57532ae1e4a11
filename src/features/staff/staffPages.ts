// Which pages are for staff, and which permission key opens each of them.
import type { PermissionKey } from './permissions';

/** The route of a tool that the back office opens. */
export const toolRoute = <Name extends string>(name: Name) => `/pages/systemBg/${name}/${name}` as const;

const keys: ReadonlyMap<string, PermissionKey> = new Map<PageRoute, PermissionKey>([
  [toolRoute('earlyClock'), 'earlyClockIn'],
  [toolRoute('queCheck'), 'queCheck'],
  [toolRoute('examList'), 'examData'],
  ['/pages/examRecord/examAnalysis/examAnalysis', 'examData'],
  [toolRoute('courseCheck'), 'courseProcess'],
  [toolRoute('examUserRecord'), 'examRecord'],
  [toolRoute('AIAnswerQueAuth'), 'AIAnswerAuth'],
  [toolRoute('correctAuth'), 'correctAuth'],
  [toolRoute('checkCorrect'), 'jobCheck'],
  ['/pages/systemBg/checkCorrect/correctMsg/correctMsg', 'jobCheck'],
  ['/pages/systemBg/checkCorrect/correctSimpleMsg/correctSimpleMsg', 'jobCheck'],
  [toolRoute('jobTransference'), 'jobTransfer'],
  [toolRoute('jobsPay'), 'jobPay'],
  [toolRoute('VantorAICorrect'), 'vtCorrect'],
  ['/pages/systemBg/VantorAICorrect/jobList/jobList', 'vtCorrect'],
  ['/pages/systemBg/VantorAICorrect/jobDetails/jobDetails', 'vtCorrect'],
  [toolRoute('myCorrect'), 'jobCorrect'],
  ['/pages/systemBg/myCorrect/onlineCorrect/onlineCorrect', 'jobCorrect'],
  ['/pages/systemBg/myCorrect/onlineSimpleCorrect/onlineSimpleCorrect', 'jobCorrect'],
  [toolRoute('onlineSimpleOrder'), 'jobSimpleOrder'],
  [toolRoute('onlineOrder'), 'jobOrder'],
  [toolRoute('correctSpecifyTch'), 'jobSpecifyTch'],
  [toolRoute('lookJobList'), 'jobLook'],
  [toolRoute('guessScoreData'), 'guessScoreData'],
  [toolRoute('fuShiQueCheck'), 'fsQueCheck'],
  [toolRoute('userMonitor'), 'userData'],
  [toolRoute('userData'), 'studyData'],
  ['/pages/allSessions/allSessions', 'onlineChat'],
]);

/** The key that opens a staff page. A staff page without a key opens for every member of staff. */
export const keyOfPage = (route: string): PermissionKey | undefined => keys.get(route);

export const isStaffPage = (route: string): boolean =>
  route.startsWith('/pages/systemBg/') || keys.has(route);
