// Tells the installed app whether a newer build exists, and which purchase mode it must use.
import { calls, open } from '../call';

const newest = { version: '2.0.41', build: 2412 };

export default calls({
  'GET /api/system/appVersion/getUpdateAppInfo': open((call) =>
    call.number('editionNumber') >= newest.build
      ? null
      : {
          edition_name: newest.version,
          edition_number: newest.build,
          edition_issue: 1,
          edition_force: 0,
          package_type: 0,
          describe: '练习记录更快打开，答题卡更清楚，修复了若干问题。',
          edition_url: '',
        },
  ),

  'GET /api/noToken/appVersion/paymentConfig': () => ({ useAppleIap: true }),
});
