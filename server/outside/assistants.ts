// Stands in for the hosts of the two AI assistants. It understands nothing: it streams a worked solution for each
// question of the sample sheet, and one general example for everything else.
// To try the app's behaviour on a bad day, put "断线" into a question to break the line once, or "很慢" to delay the answer.
import { answerBot, messageType } from '@/features/chat/conversations';
import { sheetQuestions } from '@/platform/capture/sampleSheets';
import { refuse, type Call } from '../call';
import { answerMessages, type AnswerMessage } from '../exam/answering/answerChats';
import { readPicture } from '../pictures';
import { kind, type Stored } from '../records';
import {
  generalSolution,
  sampleNotice,
  sheetSolutions,
  withSuggestions,
  type Solution,
} from '../samples/solutions';
import { hearing, streamTo } from '../sockets';
import { keepMathExchange } from '../system/mathAssistant';
import { questionsIn } from '../system/questionReader';
import { ownUpload } from '../system/uploads';

/** The questions whose answer has been broken off once already. */
const brokenAnswers = kind<Stored & { userOpenid: string; messageId: number }>('brokenAnswer');

export const delayOf = (question: string) => (question.includes('很慢') ? 30_000 : undefined);

function solutionOf(call: Call, { type, content }: AnswerMessage): Solution {
  const upload = type === messageType.picture ? ownUpload(call, content) : undefined;
  const picture = upload && readPicture(Buffer.from(upload.content, 'base64'));
  const [shown] = picture?.format === 'jpeg' ? questionsIn(picture) : [];
  return (shown && sheetSolutions[sheetQuestions.indexOf(shown)]) ?? generalSolution;
}

function breaksOff(call: Call, { id: messageId, content }: AnswerMessage): boolean {
  if (!content.includes('断线') || call.records(brokenAnswers).find({ messageId })) return false;
  call.records(brokenAnswers).add({ userOpenid: call.account.userOpenid, messageId });
  return true;
}

export const sockets = hearing({
  // A question is paid for when it is stored, so only stored questions are answered.
  '/answer/chat/aiQue/:openid': (call, _, line) => {
    const asked = {
      fromOpenid: call.account.userOpenid,
      toOpenid: answerBot.openid,
      content: call.text('content'),
    };
    const question = call.records(answerMessages).find(asked) ?? refuse('问题不存在', 404);
    const solution = solutionOf(call, question);
    const text = call.text('subject') === 'math_pro' ? withSuggestions(solution) : solution.text;
    streamTo(line, sampleNotice + text, {
      delay: delayOf(asked.content),
      breaksOff: breaksOff(call, question),
    });
  },

  '/math/chat/aiQue/:openid': (call, _, line) => {
    const question = call.text('content') || refuse('消息为空', 400);
    const answer = sampleNotice + generalSolution.text;
    if (!keepMathExchange(call, question, answer))
      return streamTo(line, `${sampleNotice}今日对话次数已用完，请明天再来。`);
    streamTo(line, answer, { delay: delayOf(question), breaksOff: question.includes('断线') });
  },
});
