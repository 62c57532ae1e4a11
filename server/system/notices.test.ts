/*
 * Sends requests that the service must turn down, each as a signed-in account, and compares the
 * replies. The rows cover other people's records, an unknown recipient and changes to an
 * authorisation.
 */
import { expect, it, onTestFinished } from 'vitest';
import { askingAs } from '../asking';
import { createService } from '../service';

const member = '13800000001';
const stranger = '13800000004';

// The columns are phone, request, body and expected reply; the first three fill the test's title.
it.each([
  [stranger, 'PUT /system/api/system/msgCenter/updateById', { id: 1, isShow: 0 }, { code: 403 }],
  [stranger, 'POST /system/api/system/msgCenter/pageByAppAllMsg', { userOpenid: 'qrv100001' }, { code: 403 }],
  [stranger, 'DELETE /system/api/system/chatSession/removeById/1', {}, { code: 403 }],
  [stranger, 'POST /exam/api/exam/aiAnswerAueChatSession/add', { toOpenid: 'qrv100002' }, { code: 403 }],
  [member, 'POST /exam/api/exam/aiAnswerAueChatSession/add', { toOpenid: 'qrv100004' }, { code: 404 }],
  [member, 'POST /exam/api/exam/aiAnswerQueAuth/updateById', { id: 1, type: 0 }, { data: false }],
  [
    member,
    'POST /exam/api/exam/aiAnswerQueAuth/updateById',
    { id: 1, type: 1, endTimer: 9e12 },
    { code: 403 },
  ],
])('does not let %s %s with %j', async (phone, call, sent, reply) => {
  // Each row gets its own service, so no row sees another's changes. The close is registered
  // before the request, so it also runs when the expectation fails.
  const service = createService();
  onTestFinished(service.close);
  expect(await askingAs(service, phone)(call, sent)).toMatchObject(reply);
});
