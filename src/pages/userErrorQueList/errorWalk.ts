// Chooses the entries of the next practice. Each practice gets five entries of the filtered error book that were not
// shown before. After the last ones, it starts again from the beginning.
import { list, text, type Json } from '@/api/read';
import { nextErrorEntries } from '@/questions/books/errorReviewApi';
import { errorEntryKey } from '@/questions/books/errorReviewKit';

interface Asked {
  /** In mode 0, the entries are practised. In mode 1, they are recited. */
  mode: 0 | 1;
  courseType: string;
  subject: string;
  queReqDto: { userOpenid: string };
}

export class ErrorWalk {
  private readonly shown = new Set<string>();

  /** Notes the entries that a review has opened. After reciting, the next practice starts from the beginning. */
  follow({ mode, courseType, queIdList }: Json): void {
    if (mode !== 0) return this.restart();
    for (const entry of list(queIdList))
      this.shown.add(errorEntryKey(entry, { courseType: text(courseType) }));
  }

  restart(): void {
    this.shown.clear();
  }

  /**
   * Returns the argument for the review's page. Its list is empty if no entry matches the filter. The review goes on by
   * itself, so it is told what was shown before.
   */
  async next(asked: Asked): Promise<Json> {
    if (asked.mode === 1) this.restart();
    const batch = await nextErrorEntries(asked, this.shown, asked.queReqDto.userOpenid);
    if (list(batch.queIdList).length > 0 || this.shown.size === 0)
      return { ...batch, ...asked, shown: [...this.shown] };
    this.restart();
    return this.next(asked);
  }
}
