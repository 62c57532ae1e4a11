// Members of the study supervisor.
import { calls } from '../call';
import { kind, type Stored } from '../records';

interface Member extends Stored {
  userOpenid: string;
  isVip: number;
}

const members = kind<Member>('supervisorMember');

/**
 * Looks the record up by `call.owner()`, so a request gets at most one record, that of its owner.
 */
export default calls({
  'GET /api/aiSupervisor/user/getOneByUserOpenid': (call) =>
    call.records(members).find({ userOpenid: call.owner() }),
});
