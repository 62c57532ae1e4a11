import { isSignedIn } from '@/api/user';
import { toast } from '@/platform/dialogs';
import { push } from '@/shell';

export const openFeedback = () =>
  isSignedIn() ? push('/pages/my/appFeedback/appFeedback') : toast('请先登陆');
