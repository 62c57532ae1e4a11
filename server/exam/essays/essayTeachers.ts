// The records of those who correct essays.
import { calls } from '../../call';

export default calls({
  // Nobody has such a record yet, so there is none to change.
  'GET /api/essay/teacher/updateTchAvatarByOpenid': (call) => {
    call.staff();
    return false;
  },
});
