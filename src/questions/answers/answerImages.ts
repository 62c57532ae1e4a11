// Manages the photos with which a student answers the written questions of a session. Each question has a row of
// photos, and all rows follow the same rules.
import { forgetPhotos, Photos, type Photo, type PhotoRules } from '@/components/photos/photos';
import { uploadExamImage } from '../bank/uploadExamImage';

/** A question or one of its sub-questions. */
export interface Photographed {
  attachments: Photo[];
}

/** The session to which the questions belong. */
interface Host {
  readonly user: { userOpenid: string };
  /** Whether the answers can no longer be changed. */
  readonly locked: boolean;
  isAwaited: () => boolean;
  readonly drafts: { changed(): void } | undefined;
  saveDraft: () => unknown;
  toast: (text: string) => unknown;
}

interface ImageRules {
  /** The number of photos that can be chosen at once, and the number that a question can have. */
  aPick: number;
  inAll: number;
  /** The number of photos that are uploaded at the same time. There is no limit by default. */
  together?: number;
  /** Whether each photo is first copied to a permanent file. Answers that are saved in a draft need this. */
  keeps?: boolean;
  /** Called when a photo was added or removed, or when its upload state has changed. */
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
        // The draft is saved at once, because the phone may end the app while its camera is open.
        host.saveDraft();
      },
      toast: (text) => host.toast(text),
    };
  }

  add(question: Photographed): Promise<void> {
    return this.rowOf(question).add();
  }

  /** Uploads a photo again after a failure. */
  upload(question: Photographed, image: Photo): Promise<void> {
    return this.rowOf(question).retry(image);
  }

  remove(question: Photographed, image: Photo): void {
    this.rowOf(question).remove(image);
  }

  /** Stops all uploads. */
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
