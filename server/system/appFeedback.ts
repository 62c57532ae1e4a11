// Suggestions and reports that users send about the app. No page reads them.
import { finite } from '@/api/read';
import { addOnce } from '../attempts';
import { calls, refuse } from '../call';
import { counted, kind, type Stored } from '../records';
import { timeText } from '../time';

interface AppFeedback extends Stored {
  userOpenid: string;
  type: number;
  feedback: string;
  createTime: string;
}

export const appFeedbacks = counted(kind<AppFeedback>('appFeedback'));

const types = [0, 1, 2];

export default calls({
  'POST /api/school/appFeedback/add': (call) => {
    const userOpenid = call.owner();
    // `??` is needed here because 0 is a valid type, which `||` would refuse. The text below uses
    // `||`, so that one made of spaces alone is refused.
    const type = types.find((known) => known === finite(call.sent.type)) ?? refuse('请选择问题类型', 400);
    const feedback = call.text('feedback').trim() || refuse('请输入反馈描述', 400);
    const createTime = timeText(call.now);
    // `createTime` stays out of these fields, because it differs from call to call and `addOnce`
    // needs content that a retry repeats.
    const fields = { type, feedback };
    return addOnce(call, appFeedbacks, fields, () =>
      call.records(appFeedbacks).add({ ...fields, userOpenid, createTime }),
    ).id;
  },
});
