// The feedback button of the live chats.
import { isSignedInOrTold } from '@/components/actions/checkLogin';
import { push } from '@/shell';

export const openFeedback = () => isSignedInOrTold('请先登陆') && push('/pages/my/appFeedback/appFeedback');
