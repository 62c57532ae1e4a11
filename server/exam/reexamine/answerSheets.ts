// The sheet behind the code in a printed book: the questions of a chapter that are answered with letters alone.
import { calls } from '../../call';
import { reexamineBank, sentQuestions, sheetQuestions } from './reexamineBanks';

export default calls({
  'POST /api/exam/queSelectReexamination/scanQrCodeGetQue': (call) => {
    const questions = sheetQuestions(reexamineBank(call.text('subject')), call.text('chapter'));
    const firstOf = (type: string) => questions.findIndex(({ queType }) => queType === type) + 1;
    return {
      records: sentQuestions(call, questions),
      oneQueNo: firstOf('单选题'),
      twoQueNo: firstOf('多选题'),
      judgeQueNo: firstOf('判断题'),
    };
  },
});
