// The cards of the editing page: made of what the cutting page hands over, and turned into questions to be saved.
import { flag, list, record, text } from '@/api/read';
import type { UserRecord } from '@/api/user';
import { ownQuestionScore } from '@/questions/books/ownQuestion';
import { readTexts, type NewQuestion } from '../parts/inputQueApi';
import { boundLevels, choiceOf, type QuestionForm } from '../parts/questionForm';

export interface Card extends QuestionForm {
  key: number;
  /** The path of the question as it was cut out; empty for a card with nothing to be read. */
  crop: string;
  /** The fixed options were taken: only then it is saved as a 条充题. */
  isSufficiency: boolean;
}

export const readCards = (queList: unknown): Card[] =>
  list(queList)
    .map(record)
    .map((cut, key) => ({
      ...readTexts(cut),
      key,
      crop: flag(cut.existQue) ? text(record(cut.annex).imgUrl) : '',
      rightAnswer: text(cut.rightAnswer) || 'A',
      subject: '',
      isSufficiency: false,
      examPoint: [],
      analysis: '',
      annex: { questionImg: '', analysisImg: [] },
    }));

export function newQuestion(card: Card, { userOpenid, nickName }: UserRecord): NewQuestion {
  const subject = choiceOf(card)?.subject ?? '';
  return {
    ...readTexts(card),
    ...boundLevels(card),
    rightAnswer: card.rightAnswer,
    subject,
    queType: card.isSufficiency ? '条充题' : '单选题',
    score: ownQuestionScore(subject),
    courseType: '管理类联考',
    analysis: card.analysis || undefined,
    annex: card.annex,
    recordOpenid: userOpenid,
    recordPerson: nickName,
    existQue: true,
  };
}
