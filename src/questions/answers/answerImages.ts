// The photos with which a student answers the subjective questions of one session: a row of them for each, all under the
// session's rules.
import { forgetPhotos, Photos, type Photo, type PhotoRules } from '@/components/photos/photos';
import { uploadExamImage } from '../bank/uploadExamImage';

/** A question, or one of its sub-questions. */
export interface Photographed {
  attachments: Photo[];
}

/** The session that the question belongs to. */
interface Host {
  readonly user: { userOpenid: string };
  /** The answers can no longer be changed. */
  readonly locked: boolean;
  isAwaited: () => boolean;
  readonly drafts: { changed(): void } | undefined;
  saveDraft: () => unknown;
  toast: (text: string) => unknown;
}

interface ImageRules {
  /** How many can be chosen at once, and how many a question takes. */
  aPick: number;
  inAll: number;
  /** How many are uploaded side by side; all when left out. */
  together?: number;
  /** A lasting copy first: for answers that lie in a draft on the phone. */
  keeps?: boolean;
  /** A photo has come, gone or changed its state. */
  changed?: () => void;
}

export class AnswerImages {
  private readonly rules: PhotoRules;
  private readonly rows = new Map<Photo[], Photos>();

  constructor(host: Host, { aPick, inAll, together = 0, keeps = false, changed }: ImageRules) {
    this.rules = {
      atOnce: aPick,
      most: inAll,
      running: together,
      keep: keeps,
      upload: (path, signal) => uploadExamImage(path, host.user.userOpenid, signal),
      mayChange: () => !host.locked && host.isAwaited(),
      changed() {
        changed?.();
        host.drafts?.changed();
        // At once: the phone may end the app while its camera is open.
        host.saveDraft();
      },
      toast: (text) => host.toast(text),
    };
  }

  add(question: Photographed): Promise<void> {
    return this.rowOf(question).add();
  }

  /** The way to try again. */
  upload(question: Photographed, image: Photo): Promise<void> {
    return this.rowOf(question).retry(image);
  }

  remove(question: Photographed, image: Photo): void {
    this.rowOf(question).remove(image);
  }

  /** Stops the uploads of all questions so far. */
  end(): void {
    for (const row of this.rows.values()) row.end();
    this.rows.clear();
  }

  private rowOf({ attachments }: Photographed): Photos {
    const row = this.rows.get(attachments) ?? new Photos(attachments, this.rules);
    this.rows.set(attachments, row);
    return row;
  }
}

export const forgetImages = (questions: Photographed[]): void =>
  forgetPhotos(questions.flatMap(({ attachments }) => attachments));
