// Saves the cards of the editing page. Each is stored once: what is changed on it afterwards changes that question.
import { readUser } from '@/api/user';
import type { UserPhotoQuestion } from '@/questions/books/ownQuestion';
import { shallowReactive } from 'vue';
import { addOwnQuestions, updateOwnQuestion } from '../parts/inputQueApi';
import { newQuestion, type Card } from './cards';

interface Saved {
  question: UserPhotoQuestion;
  /** The card as it was sent. */
  card: string;
}

export function useSavedCards(owner: string) {
  const saved = shallowReactive(new Map<Card['key'], Saved>());

  const isSaved = (card: Card): boolean => saved.get(card.key)?.card === JSON.stringify(card);

  /** Cards that were alike have become one question, which neither may change for the other. */
  function questionOf({ key }: Card): UserPhotoQuestion | undefined {
    const question = saved.get(key)?.question;
    const sharing = [...saved.values()].filter((other) => other.question.id === question?.id);
    return sharing.length === 1 ? question : undefined;
  }

  async function save(cards: Card[]): Promise<void> {
    const added = [];
    for (const card of cards.filter((one) => !isSaved(one))) {
      const [known, written, sent] = [questionOf(card), newQuestion(card, readUser()), JSON.stringify(card)];
      if (known) {
        const question = { ...known, ...written, analysis: card.analysis };
        await updateOwnQuestion(question, owner);
        saved.set(card.key, { question, card: sent });
      } else {
        added.push({ key: card.key, written, sent });
      }
    }
    if (added.length === 0) return;
    const stored = await addOwnQuestions(
      added.map(({ written }) => written),
      owner,
    );
    added.forEach(({ key, sent }, place) => {
      const question = stored[place];
      if (question) saved.set(key, { question, card: sent });
    });
  }

  return { isSaved, save };
}
