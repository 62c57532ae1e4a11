// A conversation with the AI as a list of turns, each a question with its answer, and the rules for an answer's text.
import { answerBot, messageType, type AnswerMessage, type Subject } from '@/features/chat/conversations';

export interface Turn {
  question: AnswerMessage;
  answer: AnswerMessage;
  /**
   * The question is "storing" until the service has it, and then "queued" until the socket is free. An answer is "cut"
   * when it has broken off twice.
   */
  phase: 'storing' | 'queued' | 'answering' | 'cut' | 'done';
}

/** A question and its answer take two consecutive times, and no two messages may share one. */
export const nextTime = (turns: Turn[]): number =>
  Math.max(Date.now(), ...turns.map(({ question }) => question.createTimer + 2));

/** The answer's `createTimer` is one more than its question's. This pairs the two again after a reload. */
export function emptyAnswer(question: AnswerMessage): AnswerMessage {
  return {
    ...question,
    id: 0,
    fromOpenid: answerBot.openid,
    fromName: answerBot.name,
    toOpenid: question.fromOpenid,
    toName: question.fromName,
    type: messageType.text,
    content: '',
    createTimer: question.createTimer + 1,
    remarks: { showPjIcon: false, isShowTip: false, probeQueList: [] },
  };
}

/** The turns of stored messages. A question without a stored answer is queued again, which costs no use. */
export function turnsOf(messages: AnswerMessage[]): Turn[] {
  const isAnswer = ({ fromOpenid }: AnswerMessage) => fromOpenid === answerBot.openid;
  const answers = new Map(messages.filter(isAnswer).map((answer) => [answer.createTimer, answer]));
  return messages
    .filter((message) => !isAnswer(message))
    .sort((a, b) => a.createTimer - b.createTimer)
    .map((question) => {
      const answer = answers.get(question.createTimer + 1);
      return { question, answer: answer ?? emptyAnswer(question), phase: answer ? 'done' : 'queued' };
    });
}

const suggestion = /@question:([^@]*)/g;

/** Splits the suggested follow-up questions off an answer. Only answers about mathematics have any. */
export function getZwQue(text: string, subject: Subject): { content: string; probeQueList: string[] } {
  if (subject !== 'math') return { content: text, probeQueList: [] };
  const found = Array.from(text.matchAll(suggestion), ([, asked = '']) =>
    asked.replaceAll('<br>', '').trim(),
  );
  return { content: text.replace(suggestion, ''), probeQueList: found.filter(Boolean) };
}

/** The part of an unfinished answer that can be shown: no suggestions, and no marker that has only begun. */
export const shownSoFar = (text: string, subject: Subject): string =>
  getZwQue(text, subject).content.replace(/@[a-z]*$/, '');
