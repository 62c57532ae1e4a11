// The answer sheet that a printed book's QR code opens. It has the chapter's questions that are answered with letters.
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
