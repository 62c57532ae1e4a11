// The photos with which a student answers a subjective question. One whose upload fails can be tried again; where it was
// kept on this phone first, also after a restart.
import { keepFile, removeFile } from '@/platform/files';
import { chooseImages } from '@/platform/capture/chooseImages';
import { uploadExamImage } from '../bank/uploadExamImage';
import type { ExamAttachment } from '../bank/question';
import { failureText } from '@/api/refusal';

interface Photographed {
  attachments: ExamAttachment[];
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

interface PhotoRules {
  /** How many can be chosen at once, and how many a question takes. */
  aPick: number;
  inAll: number;
  /** A lasting copy first: for answers that lie in a draft on the phone. */
  keeps?: boolean;
}

export class AnswerImages {
  private isWarned = false;

  constructor(
    private readonly host: Host,
    private readonly rules: PhotoRules,
  ) {}

  /** At once: the phone may end the app while its camera is open. */
  private changed(): void {
    this.host.drafts?.changed();
    this.host.saveDraft();
  }

  private mayChange(): boolean {
    return !this.host.locked && this.host.isAwaited();
  }

  async add(question: Photographed): Promise<void> {
    const room = () => this.rules.inAll - question.attachments.length;
    if (!this.mayChange() || room() <= 0) return;
    let paths: string[] = [];
    try {
      paths = await chooseImages(Math.min(this.rules.aPick, room()));
    } catch {
      this.host.toast('相机或相册打不开，请检查权限后重试');
    }
    if (paths.length === 0 || !this.mayChange()) return;
    const added = paths.slice(0, room()).map((path) => ({ id: newId(), path, url: '' }));
    for (const image of added) question.attachments.push({ ...image, status: 'persisting' });
    this.changed();
    await Promise.all(added.map(({ id }) => this.keep(question, id)));
  }

  private async keep(question: Photographed, id: string): Promise<void> {
    // Looked up, since the list's own entry is the one that the screen follows.
    const image = question.attachments.find((one) => one.id === id);
    if (!image) return;
    if (this.rules.keeps) await this.copy(image);
    if (!question.attachments.includes(image)) await removeFile(image.path);
    else await this.upload(question, image);
  }

  private async copy(image: ExamAttachment): Promise<void> {
    try {
      const kept = await keepFile(image.path);
      await removeFile(image.path);
      image.path = kept;
    } catch {
      if (!this.isWarned) this.host.toast('图片未能保存到本机，请等待上传完成');
      this.isWarned = true;
    }
  }

  /** Also the way to try again. */
  async upload(question: Photographed, image: ExamAttachment): Promise<void> {
    const isListed = () => question.attachments.includes(image);
    if (!this.mayChange() || image.status === 'uploading' || !isListed()) return;
    image.status = 'uploading';
    this.changed();
    try {
      image.url = await uploadExamImage(image.path, this.host.user.userOpenid);
      image.status = 'done';
    } catch (failure) {
      image.status = 'error';
      if (isListed() && this.host.isAwaited()) this.host.toast(failureText(failure, '上传失败，请重试'));
    }
    this.changed();
  }

  remove(question: Photographed, { id }: ExamAttachment): void {
    if (!this.mayChange()) return;
    const place = question.attachments.findIndex((one) => one.id === id);
    const removed = question.attachments.splice(place, place < 0 ? 0 : 1);
    this.changed();
    // While it is copied, the copy is not there yet: what copies it removes it then.
    forgetImages([{ attachments: removed.filter(({ status }) => status !== 'persisting') }]);
  }
}

/** Frees the phone of photos that nobody will upload any more. */
export function forgetImages(questions: Photographed[]): void {
  for (const { path } of questions.flatMap(({ attachments }) => attachments)) {
    removeFile(path).catch((error: unknown) => console.error('A photo was not removed.', error));
  }
}

const newId = () => `${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`;
