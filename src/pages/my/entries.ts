// Where the tiles and rows of the "my" tab lead, and for whom.
import { isSignedIn, isStudent } from '@/api/user';
import { toast } from '@/platform/dialogs';
import { settings } from '@/settings';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import type { Component } from 'vue';
import CourseIcon from '~icons/lucide/book-open';
import ExamIcon from '~icons/lucide/clipboard-list';
import ContractIcon from '~icons/lucide/file-pen-line';
import TeacherIcon from '~icons/lucide/graduation-cap';
import HeartIcon from '~icons/lucide/heart';
import AboutIcon from '~icons/lucide/info';
import AddressIcon from '~icons/lucide/map-pin';
import FeedbackIcon from '~icons/lucide/message-square-text';
import EssayIcon from '~icons/lucide/pen-line';
import OrderIcon from '~icons/lucide/receipt-text';

/**
 * One tap target of the tab. `for` decides who may open it, and `openEntry` enforces that at the
 * tap, so an entry can be on show for somebody who is then turned away.
 */
interface Entry {
  name: string;
  icon: Component;
  url: PageUrl;
  /** Without it, for whoever is signed in. */
  for?: 'everybody' | 'staff';
}

export const myCourses = '/pages/teach/myCourse/myCourse';

export const tiles: Entry[] = [
  { name: '我的课程', icon: CourseIcon, url: myCourses, for: 'everybody' },
  { name: '题目收藏', icon: HeartIcon, url: '/pages/queCollect/queCollect' },
  { name: '考试记录', icon: ExamIcon, url: '/pages/examRecord/examRecord' },
  { name: '批改记录', icon: EssayIcon, url: '/pages/essayCorrect/lookJobs/lookJobs' },
];

/**
 * The addresses made with `pageUrl` are built once, when the module loads. A row without `for`
 * needs a login but is open to students and staff alike.
 */
export const rows: Entry[] = [
  { name: '我的订单', icon: OrderIcon, url: '/pages/orderList/orderList' },
  { name: '我的地址', icon: AddressIcon, url: pageUrl('/pages/shopList/myAddress/myAddress', { paths: 1 }) },
  { name: '我的合同', icon: ContractIcon, url: '/pages/contract/myContract/myContract' },
  {
    name: '关于我们',
    icon: AboutIcon,
    url: pageUrl('/pages/webview/webview', { url: settings.aboutUsUrl }),
    for: 'everybody',
  },
  { name: '教师登录', icon: TeacherIcon, url: '/pages/systemBg/systemBg', for: 'staff' },
  { name: '问题反馈', icon: FeedbackIcon, url: '/pages/my/appFeedback/appFeedback' },
];

/**
 * The order of the checks matters. A guest who taps a staff entry is stopped by the first one and
 * told to sign in, so `isStudent` is only asked about somebody who is signed in. An entry for
 * everybody passes both checks.
 */
export function openEntry(entry: Entry): Promise<unknown> {
  if (entry.for !== 'everybody' && !isSignedIn()) return toast('请先登陆');
  if (entry.for === 'staff' && isStudent()) return toast('您没有权限登录');
  return push(entry.url);
}
