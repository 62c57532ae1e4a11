// How many students have registered on each day.
import { calls } from '../call';
import { dailyCounts, studentAccounts } from '../staff/monitoring';

export default calls({
  'GET /api/sys/user/getAddedCount': (call) => {
    call.staff('userData');
    return dailyCounts(call, studentAccounts(call));
  },
});
