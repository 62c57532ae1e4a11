// Walks through the filtered error book: each practice opens five entries that this walk has not shown yet. At the end it
// begins again.
import { list, text, type Json } from '@/api/read';
import { nextErrorEntries } from '@/questions/books/errorReviewApi';
import { errorEntryKey } from '@/questions/books/errorReviewKit';

interface Asked {
  /** 0: practised, 1: recited. */
  mode: 0 | 1;
  courseType: string;
  subject: string;
  queReqDto: { userOpenid: string };
}

export class ErrorWalk {
  private readonly shown = new Set<string>();

  /** A review has opened these entries. After reciting, the walk begins anew. */
  follow({ mode, courseType, queIdList }: Json): void {
    if (mode !== 0) return this.restart();
    for (const entry of list(queIdList))
      this.shown.add(errorEntryKey(entry, { courseType: text(courseType) }));
  }

  restart(): void {
    this.shown.clear();
  }

  /** The argument of the review's page; its list is empty when the filter leaves nothing. */
  async next(asked: Asked): Promise<Json> {
    if (asked.mode === 1) this.restart();
    const batch = await nextErrorEntries(asked, this.shown, asked.queReqDto.userOpenid);
    if (list(batch.queIdList).length > 0 || this.shown.size === 0) return { ...batch, ...asked };
    this.restart();
    return this.next(asked);
  }
}
