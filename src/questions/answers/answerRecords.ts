// Reports answers to the service in sessions that judge them on the phone. While the page is open, no answer is sent
// twice, even if its first request got no response.

export type SyncState = 'idle' | 'pending' | 'done' | 'uncertain';

/** The outcome of one request. */
export type Recorded<Question> = { questions: Question[] } & (
  { state: 'done' } | { state: 'uncertain'; failure: unknown }
);

export class AnswerRecords<Question extends { syncState?: SyncState }> {
  private readonly running = new Set<Promise<void>>();

  constructor(
    /** Rejects if the service has not confirmed the answers. */
    private readonly send: (questions: Question[]) => Promise<unknown>,
    /** Called after each request, even if the page has closed since. */
    private readonly settled: (recorded: Recorded<Question>) => unknown,
  ) {}

  /** Sends the answers that were not sent before, and updates their `syncState`. */
  async record(answered: Question[]): Promise<void> {
    const questions = answered.filter(({ syncState = 'idle' }) => syncState === 'idle');
    if (questions.length === 0) return;
    const sending = this.deliver(questions).finally(() => this.running.delete(sending));
    this.running.add(sending);
    await sending;
  }

  /**
   * Resolves when no request is running. A removal and the next batch wait for this, because they must not overtake an
   * answer.
   */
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
