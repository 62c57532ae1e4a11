// Stands in for the hosts of the two AI assistants. It understands nothing: it streams a worked solution for each
// question of the sample sheet, and one general example for everything else.
import { answerBot, messageType } from '@/features/chat/conversations';
import { sheetQuestions, type SheetQuestion } from '@/platform/capture/sampleSheets';
import { refuse, type Call } from '../call';
import { writtenIn } from '../chat/messages';
import { answerMessages, type AnswerMessage } from '../exam/answering/answerChats';
import { generalSolution, sampleNotice, sheetSolutions, withSuggestions, type Solution } from './solutions';
import { hearing, streamTo, type Line } from '../sockets';
import { keepMathExchange } from '../system/mathAssistant';
import { questionsIn } from '../system/questionReader';
import { ownUpload } from '../system/uploads';
import { asksForBreak, breaksOffOnce, delayOf } from './simulatedFailures';

/** Returns how to read the photo in this message. A phone that asks again on a new line does not wait for the old one. */
function photoIn(
  call: Call,
  { type, content }: AnswerMessage,
  { ended }: Line,
): (() => Uint8Array) | undefined {
  const upload = type === messageType.picture ? ownUpload(call, content) : undefined;
  const { files } = call.store;
  return upload?.type === 'image/jpeg'
    ? () => (ended.aborted ? refuse('连接已断开') : files.read(upload))
    : undefined;
}

const solutionFor = ([shown]: SheetQuestion[]): Solution =>
  (shown && sheetSolutions[sheetQuestions.indexOf(shown)]) ?? generalSolution;

/**
 * An answer that never came is asked for again when its conversation is opened, maybe weeks later. A student may have asked
 * thousands of questions since, so it is looked up only among this many.
 */
const latestQuestions = 300;

export const sockets = hearing({
  // A question is paid for when it is stored, so only stored questions are answered.
  '/answer/chat/aiQue/:openid': (call, _, line) => {
    const content = call.text('content');
    const asked = { fromOpenid: call.account.userOpenid, role: '', toOpenid: answerBot.openid } as const;
    const question =
      call
        .records(answerMessages)
        .newest(asked, latestQuestions, 0, 'arrivedAt')
        .find((one) => one.content === content) ?? refuse('问题不存在', 404);
    const suggests = call.text('subject') === 'math_pro';
    const manner = {
      delay: delayOf(content),
      breaksOff: breaksOffOnce(call, content, String(question.id)),
    };
    function answer(shown: SheetQuestion[]): void {
      const solution = solutionFor(shown);
      streamTo(line, sampleNotice + (suggests ? withSuggestions(solution) : solution.text), manner);
    }
    const photo = photoIn(call, question, line);
    if (photo) questionsIn(photo, call.account.userOpenid).then(answer, line.close);
    else answer([]);
  },

  '/math/chat/aiQue/:openid': (call, _, line) => {
    const question = writtenIn(call);
    const answer = sampleNotice + generalSolution.text;
    if (!keepMathExchange(call, question, answer))
      return streamTo(line, `${sampleNotice}今日对话次数已用完，请明天再来。`);
    streamTo(line, answer, { delay: delayOf(question), breaksOff: asksForBreak(question) });
  },
});
