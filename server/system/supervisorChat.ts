// The chat with the study supervisor. No language model is connected: the answers are templates that are filled with
// the member's figures, and nothing is stored.
import { isRecord, number, shape, text } from '@/api/read';
import { CUSTOMER_SERVICE, pointTags } from '@/features/supervisor/chatTags';
import { taskLabel } from '@/features/supervisor/dayTask';
import { toTenths } from '@/questions/bank/figures';
import { formatTime2 } from '@/utils/dateUtils';
import { parseJson } from '@/utils/json';
import { grouped } from '@/utils/lists';
import type { Call } from '../call';
import { breaksOffOnce, delayOf } from '../outside/simulatedFailures';
import { supervisedBanks } from '../plan/supervisor/aiCourses';
import { members } from '../plan/supervisor/members';
import { tasksIn } from '../plan/supervisor/periods';
import { pointsOf, weakestFirst } from '../plan/supervisor/progress';
import { generatedText } from '../plan/supervisor/texts';
import { hearing, streamTo } from '../sockets';

const recommendedPoints = 2;

const readTaskReview = shape({
  accuracy: number,
  total_questions: number,
  correct_questions: number,
  task_duration: text,
  subtopic: text,
  task_type: text,
});

/**
 * A practice names its topics by section or by exam point. Its subject is the one in which most of them occur. An exam
 * point whose latest answers are all right is not recommended again.
 */
function weakPointsOf(call: Call, subtopic: string) {
  // The separators on both sides let only whole topics match: the subtopic "A、BC" becomes
  // "、A、BC、", which contains "、BC、" but not "、B、".
  const isNamed = (topic: string) => `、${subtopic}、`.includes(`、${topic}、`);
  // Banks with equally many matches keep their order in supervisedBanks. When nothing matches, the
  // first bank is still found, but with an empty list, so the filter below leaves no point and the
  // result is undefined.
  const [found] = supervisedBanks
    .map(({ name, questions }) => ({
      subject: name,
      asked: questions.filter(({ section, examPoints }) => isNamed(section) || isNamed(examPoints)),
    }))
    .sort((one, other) => other.asked.length - one.asked.length);
  if (!found) return undefined;
  // A point without a rate passes this filter too, so a topic that has not been practised can be
  // recommended.
  const points = pointsOf(call, found.subject).filter(
    ({ name, rate }) => rate !== 1 && found.asked.some(({ examPoints }) => examPoints === name),
  );
  const weakest = weakestFirst(points).slice(0, recommendedPoints);
  return weakest.length > 0 ? { subject: found.subject, names: weakest.map(({ name }) => name) } : undefined;
}

function taskReviewAnswer(call: Call, review: ReturnType<typeof readTaskReview>): string {
  const { task_type, total_questions, correct_questions, accuracy, task_duration, subtopic } = review;
  const weak = weakPointsOf(call, subtopic);
  const comment = generatedText([
    `这次${task_type || '练习'}共${total_questions}题，你答对${correct_questions}题，正确率 **${accuracy}%**，用时${task_duration}。`,
    correct_questions < total_questions ? '先看一遍错题的解析，弄清错在哪一步。' : '全部答对，继续保持！',
    weak ? `这部分内容里，最值得再练的考点是${weak.names.map((name) => `「${name}」`).join('')}。` : '',
  ]);
  // The tags follow the finished text on a line of their own and repeat the names from its last
  // sentence. Without a weak point there is no such line.
  return weak ? `${comment}\n${pointTags(weak.subject, weak.names)}` : comment;
}

/** Answers about the longest name of an exam point that the message contains, if there is one. */
function pointAnswer(call: Call, message: string): string | undefined {
  // Sorting by length lets a specific name win over a shorter one that it contains. Names of equal
  // length keep the order of the banks.
  const [point] = supervisedBanks
    .flatMap(({ name: subject }) => pointsOf(call, subject).map((one) => ({ ...one, subject })))
    .filter(({ name }) => message.includes(name))
    .sort((one, other) => other.name.length - one.name.length);
  if (!point) return undefined;
  const { name, subject, count, rate = 0, isMissed } = point;
  // The rate is a fraction, so 0.75 is shown as 75%. Its default of 0 is not shown, because a
  // count of 0 selects the other sentence.
  const practised =
    count > 0 ? `你做过${count}道题，正确率 **${toTenths(100 * rate)}%**。` : '你还没有练习过。';
  // A miss in the assessment takes precedence over the practice figures.
  const figures = `「${name}」${isMissed ? '在学情检测里答错了，之后还没有练习过。' : practised}`;
  return `${generatedText([figures, '现在就练一组吧。'])}\n${pointTags(subject, [name])}`;
}

function generalAnswer(call: Call): string {
  const today = formatTime2(call.now);
  const tasks = tasksIn(call, { from: today, to: today });
  const open = tasks.filter(({ result }) => !result);
  // The set merges tasks of one subject that have the same label, while the sentence above the
  // list counts tasks. Three open tasks, two of them alike, are announced as three but listed with
  // two labels.
  const bySubject = grouped(open, ({ subject }) => subject).map(
    ([subject, those]) =>
      `**${subject}**：${[...new Set(those.map(({ taskType }) => taskLabel(taskType)))].join('、')}`,
  );
  // This is used only when no task is open. Any task of today then has a result, and an empty list
  // means that today has no tasks.
  const nothingOpen = tasks.length > 0 ? '今天的任务都完成了。' : '今天的计划还没有生成。';
  return generatedText([
    '这里是本地演示，没有接入AI模型。发来一个考点，我可以查你的正确率。',
    open.length > 0 ? `今天还有${open.length}项任务没完成：` : nothingOpen,
    ...bySubject,
  ]);
}

/**
 * Tries the kinds of answer from the most specific to the most general, and the first that fits
 * wins. A message that names both customer service and an exam point therefore gets the customer
 * service answer.
 */
function answerTo(call: Call, message: string): string {
  // The optional access also turns away an account without a member record. This comes first, so
  // that nobody else's message reaches the figures below.
  if (call.records(members).find({ userOpenid: call.owner() })?.isVip !== 1)
    return generatedText(['你还不是AI督学会员，开通后我才能为你服务。']);
  // The app sends a finished task as JSON in the same field as typed text. The record check must
  // precede the "in" test, which throws on a plain value such as the number that "5" parses to.
  const review = parseJson(message);
  if (isRecord(review) && 'total_questions' in review) return taskReviewAnswer(call, readTaskReview(review));
  if (message.includes('客服')) return CUSTOMER_SERVICE;
  return pointAnswer(call, message) ?? generalAnswer(call);
}

/**
 * The whole answer is worked out before streaming starts. The message itself also determines the
 * simulated delay and whether the line breaks off.
 */
export const sockets = hearing({
  '/api/noToken/aiSupervisorChat/:openid': (call, _, line) => {
    const message = call.text('content');
    streamTo(line, answerTo(call, message), {
      delay: delayOf(message),
      breaksOff: breaksOffOnce(call, message),
    });
  },
});
