// The cards of the editing page, one for each question that was cut out of a photo. They are kept on the phone until
// they are saved to the error book, and the camera page offers the unsaved ones again.
import { flag, list, listOf, record, shape, text } from '@/api/read';
import type { UserRecord } from '@/api/user';
import { useKeptForm } from '@/components/form/useKeptForm';
import { forgetPhotos } from '@/components/photos/photos';
import { removeFile } from '@/platform/files';
import { ownQuestionScore } from '@/questions/books/ownQuestion';
import { randomId } from '@/utils/randomId';
import type { NewQuestion } from './inputQueApi';
import { choiceOf, isUnbound, readQuestionForm, sentFields } from './questionForm';

const readRest = shape({
  /** The id of the attempt that saves this card. Later changes of the card change the same stored question. */
  sessionId: text,
  /** The photo that the question was cut out of. */
  photo: text,
  /** The file from the cutting page (`cut`), and its copy that outlasts a restart (`crop`). */
  cut: text,
  crop: text,
  /** Whether the fixed options of a 条充题 were filled in. Only then is the question saved as one. */
  isSufficiency: flag,
  /**
   * The card's content when its picture was last read or when it was last saved. It is empty until the picture has
   * been read.
   */
  known: text,
  /** Whether the last attempt to read the picture has failed. */
  isUnread: flag,
});

const readCard = (value: unknown) => ({ ...readQuestionForm(value), ...readRest(value) });
export type Card = ReturnType<typeof readCard>;

export const useKeptCards = () => useKeptForm(['ownQuestions'], shape({ cards: listOf(readCard) }));

export const contentOf = (card: Card): string => JSON.stringify(readQuestionForm(card));

/** A question without an exam point can't have been saved. */
export const isSaved = (card: Card): boolean => !isUnbound(card) && card.known === contentOf(card);

export const isEdited = (card: Card): boolean => card.known !== '' && card.known !== contentOf(card);

function newCard(cutQuestion: unknown, photo: unknown): Card {
  const { existQue, annex, ...texts } = record(cutQuestion);
  const crop = flag(existQue) ? text(record(annex).imgUrl) : '';
  return readCard({ ...texts, sessionId: randomId(), photo, cut: crop, crop });
}

/**
 * Returns the cards of the questions that were just cut out, followed by the earlier ones that are not saved. A
 * question that comes from the cutting page again keeps its card. The card of a question that was deselected there is
 * dropped, unless the student has worked on it.
 */
export function withCuts(kept: Card[], queList: unknown, photo?: string): Card[] {
  const cards = list(queList)
    .map((cut) => newCard(cut, photo))
    .map((card) => kept.find(({ cut }) => cut && cut === card.cut) ?? card);
  const isDeselected = (card: Card) => card.photo === photo && !isEdited(card);
  const earlier = kept.filter((card) => !cards.includes(card) && !isSaved(card) && !isDeselected(card));
  return [...cards, ...earlier];
}

export function removeFiles(cards: Card[]): void {
  for (const { crop, questionImg, analysisImg } of cards) {
    forgetPhotos([...questionImg, ...analysisImg]);
    void removeFile(crop);
  }
}

export function newQuestion(card: Card, { userOpenid, nickName }: UserRecord): NewQuestion {
  const subject = choiceOf(card)?.subject ?? '';
  return {
    ...sentFields(readQuestionForm(card)),
    sessionId: card.sessionId,
    subject,
    queType: card.isSufficiency ? '条充题' : '单选题',
    score: ownQuestionScore(subject),
    courseType: '管理类联考',
    analysis: card.analysis || undefined,
    recordOpenid: userOpenid,
    recordPerson: nickName,
    existQue: true,
  };
}
