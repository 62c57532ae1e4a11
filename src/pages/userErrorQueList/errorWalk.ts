// Walks through the filtered error book: each practice opens the five entries after the last ones, and begins again at the end.
import { list, number, record, type Json } from '@/api/read';
import { allErrorEntries, errorReviewList } from '@/questions/books/errorReviewApi';

interface Asked {
  /** 0: practised, 1: recited. */
  mode: 0 | 1;
  courseType: string;
  subject: string;
  queReqDto: { userOpenid: string };
}

export class ErrorWalk {
  /** The batch that was opened last; none at first. */
  private at = { current: 0, pages: 0 };

  /** A review has opened this batch. After reciting, the walk begins anew. */
  follow({ mode, current, pages }: Json): void {
    if (mode === 0) this.at = { current: number(current), pages: number(pages) };
    else this.restart();
  }

  restart(): void {
    this.at = { current: 0, pages: 0 };
  }

  /** The argument of the review's page; its list is empty when the filter leaves nothing. */
  async next(asked: Asked): Promise<Json> {
    const { current, pages } = this.at;
    if (asked.mode === 1)
      return { ...record(await allErrorEntries(asked, asked.queReqDto.userOpenid)), ...asked };
    return { ...(await this.batch(asked, current < pages ? current + 1 : 1)), ...asked };
  }

  private async batch(asked: Asked, current: number): Promise<Json> {
    const reply = record(await errorReviewList(asked, current, asked.queReqDto.userOpenid));
    // Corrected entries have left the filter, which may now end before this batch.
    return list(reply.queIdList).length === 0 && current > 1 ? this.batch(asked, 1) : { ...reply, current };
  }
}
