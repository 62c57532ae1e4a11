// The pop-up of the home tab. A new one needs a new `popSign`, under which the phone remembers that it was shown. Taps are
// reported without a login, so they are counted for nobody: the account in the request may be anybody's.
import { calls, refuse } from '../call';
import { kind, type Stored } from '../records';
import { timeText } from '../time';

interface Tap extends Stored {
  popId: number;
  goType: string;
  createTime: string;
}

const taps = kind<Tap>('popUpTap');

const popUp = {
  id: 1,
  popImgUrl: '/static/sample/pop-up.svg',
  goType: 'coursePackage',
  goPath: '155',
  showNum: 3,
  popSign: 'popSystemClass',
};

export default calls({
  'GET /api/noToken/appIndexPop/getAppPop': () => popUp,

  'POST /api/noToken/appIndexPopData/add': (call) => {
    if (call.number('popId') !== popUp.id) refuse('弹窗不存在', 404);
    return call.records(taps).add({
      popId: popUp.id,
      goType: popUp.goType,
      createTime: timeText(call.now),
    }).id;
  },
});
