// Tells the back office which permission keys a role holds.
import { calls } from '../call';
import { roleOf } from '../roles';

export default calls({
  'GET /api/system/role/getById/:userType': (call) => {
    if (call.number('userType') !== call.account.userType) call.staff();
    return roleOf(call.number('userType'));
  },
});
