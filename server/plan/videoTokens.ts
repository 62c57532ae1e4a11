// Keys to the video vendor's player. The vendor's own answer travels as JSON text.
import { randomBytes } from 'node:crypto';
import { calls } from '../call';

const vendorAnswer = (found: boolean) =>
  JSON.stringify(
    found
      ? { code: 0, msg: '', data: { token: randomBytes(16).toString('hex') } }
      : { code: 1, msg: '回放不存在', data: null },
  );

export default calls({
  'GET /api/teach/courseVideo/getBjyPlayBackToken': (call) =>
    vendorAnswer(call.text('roomId') !== '' && call.text('sessionId') !== ''),

  'GET /api/teach/courseVideo/getBjyOnDemandToken': (call) => vendorAnswer(call.text('videoId') !== ''),
});
