// The tools of the back office, and the key of the user's role that opens each. The keys only decide which pages the
// app opens: the service checks the calls behind them itself.
import { readUser } from '@/api/user';
import { tellFailure } from '@/components/actions/checkLogin';
import { fetchOwnTutorRecord, openWorkbench } from '@/features/chat/tutors';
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

type PermissionKey =
  | 'earlyClockIn'
  | 'queCheck'
  | 'examData'
  | 'courseProcess'
  | 'examRecord'
  | 'AIAnswerAuth'
  | 'correctAuth'
  | 'jobCheck'
  | 'jobTransfer'
  | 'jobPay'
  | 'vtCorrect'
  | 'jobCorrect'
  | 'jobSimpleOrder'
  | 'jobOrder'
  | 'jobSpecifyTch'
  | 'jobLook'
  | 'guessScoreData'
  | 'fsQueCheck'
  | 'userData'
  | 'studyData'
  | 'onlineChat';

interface Way {
  url: string;
  /** Without one it opens for everybody. */
  key?: PermissionKey;
}

type Tool = Way & { name: string; icon: Component };

const page = (name: string) => `/pages/systemBg/${name}/${name}`;

export const generalTools: Tool[] = [
  { name: '早起打卡', icon: SunriseIcon, key: 'earlyClockIn', url: page('earlyClock') },
  { name: '题目核查', icon: FileSearchIcon, key: 'queCheck', url: page('queCheck') },
  { name: '模考数据', icon: ChartColumnIcon, key: 'examData', url: page('examList') },
  { name: '课程审核', icon: BookCheckIcon, key: 'courseProcess', url: page('courseCheck') },
  { name: '考试记录', icon: ClipboardListIcon, key: 'examRecord', url: page('examUserRecord') },
  { name: 'AI答疑权限', icon: QuestionIcon, key: 'AIAnswerAuth', url: page('AIAnswerQueAuth') },
  { name: 'AI督学权限', icon: BotIcon, url: page('AISupervisorUser') },
];

export const jobTools: Tool[] = [
  { name: '批改次数', icon: TicketIcon, key: 'correctAuth', url: page('correctAuth') },
  { name: '作业审核', icon: FileCheckIcon, key: 'jobCheck', url: page('checkCorrect') },
  { name: '作业转让', icon: ArrowLeftRightIcon, key: 'jobTransfer', url: page('jobTransference') },
  { name: '作业提现', icon: WalletIcon, key: 'jobPay', url: page('jobsPay') },
  { name: 'Vantor批改', icon: SparklesIcon, key: 'vtCorrect', url: page('VantorAICorrect') },
];

export const correctingTools: Tool[] = [
  { name: '我的批改', icon: PenLineIcon, key: 'jobCorrect', url: page('myCorrect') },
  { name: '简批转让记录', icon: HistoryIcon, url: page('jobTransferRecord') },
  { name: '简批接单', icon: ZapIcon, key: 'jobSimpleOrder', url: page('onlineSimpleOrder') },
  { name: '精批接单', icon: InboxIcon, key: 'jobOrder', url: page('onlineOrder') },
  { name: '精批指定', icon: UserCheckIcon, key: 'jobSpecifyTch', url: page('correctSpecifyTch') },
  { name: '精批查看', icon: EyeIcon, key: 'jobLook', url: page('lookJobList') },
];

const judgeAuth = (key: PermissionKey): boolean => readUser().appAuth.includes(key);

export const openTool = ({ key, url }: Way): Promise<unknown> =>
  !key || judgeAuth(key) ? push(url) : toast('您没有该功能的权限,请联系管理员处理');

async function queAnswer(): Promise<void> {
  try {
    const tutor = await fetchOwnTutorRecord();
    if (tutor) await openWorkbench(tutor);
    else void toast('您还不是答疑老师,请联系管理员处理');
  } catch (failure) {
    tellFailure(failure, '网络异常，请稍后重试');
  }
}

/** These have no button. */
export const furtherTools = {
  gufenData: () => openTool({ key: 'guessScoreData', url: page('guessScoreData') }),
  fsQueCheck: () => openTool({ key: 'fsQueCheck', url: page('fuShiQueCheck') }),
  usermonitor: () => openTool({ key: 'userData', url: page('userMonitor') }),
  userData: () => openTool({ key: 'studyData', url: page('userData') }),
  onlineChat: () => openTool({ key: 'onlineChat', url: '/pages/allSessions/allSessions' }),
  queAnswer,
};
