// Staff delete an exam record, so that its student can sit the paper again.
import { calls, refuse } from '../../call';
import { errorEntries } from '../books/errorBook';
import { paperRecords } from './paperRecords';

export default calls({
  'DELETE /api/exam/userTest/removeById/:id': (call) => {
    call.staff('examRecord');
    // The error book's samples are made from the exam records when it is first used, which must be before one goes.
    call.records(errorEntries);
    return call.records(paperRecords).remove(call.number('id')) || refuse('记录不存在', 404);
  },
});
