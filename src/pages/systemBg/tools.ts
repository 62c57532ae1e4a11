// The tools of the back office. `features/staff/staffPages.ts` says which permission key opens each of them.
import { tellFailure } from '@/components/actions/checkLogin';
import { fetchOwnTutorRecord, openWorkbench } from '@/features/chat/tutors';
import { judgeAuth, noPermissionText } from '@/features/staff/role';
import { keyOfPage, toolRoute } from '@/features/staff/staffPages';
import { toast } from '@/platform/dialogs';
import { push } from '@/shell';
import type { Component } from 'vue';
import ArrowLeftRightIcon from '~icons/lucide/arrow-left-right';
import BookCheckIcon from '~icons/lucide/book-check';
import BotIcon from '~icons/lucide/bot';
import ChartColumnIcon from '~icons/lucide/chart-column';
import ClipboardListIcon from '~icons/lucide/clipboard-list';
import EyeIcon from '~icons/lucide/eye';
import FileCheckIcon from '~icons/lucide/file-check';
import FileSearchIcon from '~icons/lucide/file-search';
import HistoryIcon from '~icons/lucide/history';
import InboxIcon from '~icons/lucide/inbox';
import QuestionIcon from '~icons/lucide/message-circle-question-mark';
import PenLineIcon from '~icons/lucide/pen-line';
import SparklesIcon from '~icons/lucide/sparkles';
import SunriseIcon from '~icons/lucide/sunrise';
import TicketIcon from '~icons/lucide/ticket';
import UserCheckIcon from '~icons/lucide/user-check';
import WalletIcon from '~icons/lucide/wallet';
import ZapIcon from '~icons/lucide/zap';

/**
 * `url` serves twice: it is the address to push, and the value from which `keyOfPage` finds the
 * permission key.
 */
interface Tool {
  name: string;
  icon: Component;
  url: PageUrl;
}

/**
 * A tool added to this list or the next two needs a declared route, and any key of its page must
 * be in the administrator's role. The page's test goes through all three lists for this.
 */
export const generalTools: Tool[] = [
  { name: '早起打卡', icon: SunriseIcon, url: toolRoute('earlyClock') },
  { name: '题目核查', icon: FileSearchIcon, url: toolRoute('queCheck') },
  { name: '模考数据', icon: ChartColumnIcon, url: toolRoute('examList') },
  { name: '课程审核', icon: BookCheckIcon, url: toolRoute('courseCheck') },
  { name: '考试记录', icon: ClipboardListIcon, url: toolRoute('examUserRecord') },
  { name: 'AI答疑权限', icon: QuestionIcon, url: toolRoute('AIAnswerQueAuth') },
  { name: 'AI督学权限', icon: BotIcon, url: toolRoute('AISupervisorUser') },
];

/**
 * These entries carry no permission data of their own. For example, a user whose `appAuth` holds
 * `jobCheck` gets 作业审核 opened, and a teacher without it gets the refusal.
 */
export const jobTools: Tool[] = [
  { name: '批改次数', icon: TicketIcon, url: toolRoute('correctAuth') },
  { name: '作业审核', icon: FileCheckIcon, url: toolRoute('checkCorrect') },
  { name: '作业转让', icon: ArrowLeftRightIcon, url: toolRoute('jobTransference') },
  { name: '作业提现', icon: WalletIcon, url: toolRoute('jobsPay') },
  { name: 'Vantor批改', icon: SparklesIcon, url: toolRoute('VantorAICorrect') },
];

export const correctingTools: Tool[] = [
  { name: '我的批改', icon: PenLineIcon, url: toolRoute('myCorrect') },
  { name: '简批转让记录', icon: HistoryIcon, url: toolRoute('jobTransferRecord') },
  { name: '简批接单', icon: ZapIcon, url: toolRoute('onlineSimpleOrder') },
  { name: '精批接单', icon: InboxIcon, url: toolRoute('onlineOrder') },
  { name: '精批指定', icon: UserCheckIcon, url: toolRoute('correctSpecifyTch') },
  { name: '精批查看', icon: EyeIcon, url: toolRoute('lookJobList') },
];

/**
 * Asks only for `url`, so that the functions in `furtherTools` can call it without a name or an
 * icon.
 */
export function openTool({ url }: Pick<Tool, 'url'>): Promise<unknown> {
  const key = keyOfPage(url);
  // `||` binds tighter than the conditional, so this reads `(!key || judgeAuth(key)) ? push :
  // toast`. A page without a key opens without a check. A refusal returns the toast's promise, so
  // a resolved result does not mean that a page was opened.
  return !key || judgeAuth(key) ? push(url) : toast(noPermissionText);
}

/**
 * Does not go through `openTool`: what admits the user here is having a tutor record, not a
 * permission key.
 */
async function queAnswer(): Promise<void> {
  try {
    const tutor = await fetchOwnTutorRecord();
    // The `await` keeps a rejection of `openWorkbench` inside this `try`, so that it reaches
    // `tellFailure` just as a failed fetch of the record does.
    if (tutor) await openWorkbench(tutor);
    else void toast('您还不是答疑老师,请联系管理员处理');
  } catch (failure) {
    tellFailure(failure, '网络异常，请稍后重试');
  }
}

/** The tools without a tile. The home page exposes these functions, and their pages also open by address. */
export const furtherTools = {
  // Each entry is a function, so the permission is judged at the time of the call and not when the
  // module loads.
  gufenData: () => openTool({ url: toolRoute('guessScoreData') }),
  fsQueCheck: () => openTool({ url: toolRoute('fuShiQueCheck') }),
  usermonitor: () => openTool({ url: toolRoute('userMonitor') }),
  userData: () => openTool({ url: toolRoute('userData') }),
  // This address is written out in full instead of coming from `toolRoute`, but it still passes
  // the key check in `openTool`.
  onlineChat: () => openTool({ url: '/pages/allSessions/allSessions' }),
  queAnswer,
};
