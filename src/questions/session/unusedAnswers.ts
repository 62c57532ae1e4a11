// Answers on this phone that the work does not include: the service has newer ones, or the work was handed in without
// them. They stay until the student takes them over or deletes them, and `UnusedAnswers.vue` shows them.
import { listOf, number, shape, text } from '@/api/read';
import { forgetPhotos } from '@/components/photos/photos';
import { storage, type StorageKey } from '@/platform/storage';
import { answerText, noAnswer, readGivenAnswer, type GivenAnswers } from '../answers/givenAnswers';
import type { AnySession } from './questionSession';
import type { UnusedAnswer } from './sessionState';

export type DraftKey = Extract<StorageKey, `qrv:practice:${string}` | `qrv:exam:${string}`>;

type Host = Pick<AnySession, 'state' | 'ask' | 'takeAnswers' | 'saveDraft'>;

const readStored = listOf((value) => ({
  ...shape({ key: text, savedAt: number })(value),
  ...readGivenAnswer(value),
}));

const identity = (answer: UnusedAnswer) => answer.key + answerText(answer);

export class UnusedAnswers {
  constructor(
    private readonly session: Host,
    private readonly key: `${DraftKey}:unused`,
  ) {
    session.state.unused = this.stored;
  }

  /** Read anew for each change, because another window may have changed the list. */
  private get stored(): UnusedAnswer[] {
    return readStored(storage.get(this.key)?.answers);
  }

  /** `savedAt` tells when the student gave these answers. */
  add(answers: GivenAnswers, savedAt: number): void {
    const unused = this.stored;
    const known = unused.map(identity);
    const news = Object.entries(answers)
      .map(([key, answer]) => ({ ...answer, key, savedAt }))
      .filter((answer) => answerText(answer) !== noAnswer && !known.includes(identity(answer)));
    if (news.length > 0) this.keep([...unused, ...news]);
  }

  /** Puts the answer in place of the current one. */
  async takeOver(unused: UnusedAnswer): Promise<void> {
    const question = {
      title: '改用本机答案',
      content: '现在的答案将被替换，替换后无法找回。',
      confirmText: '替换',
    };
    if (!(await this.session.ask(question))) return;
    const isTaken = this.session.takeAnswers({ [unused.key]: unused });
    if (isTaken && (await this.session.saveDraft())) this.drop(unused);
  }

  async delete(unused: UnusedAnswer): Promise<void> {
    const question = {
      title: '删除答案',
      content: '这份答案只保存在本机，删除后无法找回。',
      confirmText: '删除',
    };
    if (!(await this.session.ask(question))) return;
    this.drop(unused);
    forgetPhotos(unused.photos);
  }

  private drop(unused: UnusedAnswer): void {
    this.keep(this.stored.filter((other) => identity(other) !== identity(unused)));
  }

  private keep(answers: UnusedAnswer[]): void {
    this.session.state.unused = answers;
    if (answers.length > 0) storage.set(this.key, { answers });
    else storage.remove(this.key);
  }
}
