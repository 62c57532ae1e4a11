// For sessions in which the phone judges and the service only counts. While the page is open, no answer is ever sent again,
// not even when nobody knows whether it arrived.

export type SyncState = 'idle' | 'pending' | 'done' | 'uncertain';

/** What became of one sending. */
export type Recorded<Question> = { questions: Question[] } & (
  { state: 'done' } | { state: 'uncertain'; failure: unknown }
);

export class AnswerRecords<Question extends { syncState?: SyncState }> {
  private readonly running = new Set<Promise<void>>();

  constructor(
    /** Rejects unless the service has confirmed them. */
    private readonly send: (questions: Question[]) => Promise<unknown>,
    /** After each sending, also when the page is gone by then. */
    private readonly settled: (recorded: Recorded<Question>) => unknown,
  ) {}

  /** Sends those that were never sent. Their `syncState` tells what became of them. */
  async record(answered: Question[]): Promise<void> {
    const questions = answered.filter(({ syncState = 'idle' }) => syncState === 'idle');
    if (questions.length === 0) return;
    const sending = this.deliver(questions).finally(() => this.running.delete(sending));
    this.running.add(sending);
    await sending;
  }

  /** Resolves when nothing is on its way: a removal or the next batch must not overtake an answer. */
  async ended(): Promise<void> {
    await Promise.allSettled(this.running);
  }

  private async deliver(questions: Question[]): Promise<void> {
    for (const question of questions) question.syncState = 'pending';
    let recorded: Recorded<Question> = { questions, state: 'done' };
    try {
      await this.send(questions);
    } catch (failure) {
      recorded = { questions, state: 'uncertain', failure };
    }
    for (const question of questions) question.syncState = recorded.state;
    this.settled(recorded);
  }
}
