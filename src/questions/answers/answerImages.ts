// The photos with which a student answers a subjective question. Each is kept on this phone first and uploaded then, so that
// one whose upload fails can be tried again, also after a restart.
import { keepFile, removeFile } from '@/platform/files';
import { chooseImages } from '@/platform/media';
import { uploadExamImage } from '../bank/uploadExamImage';
import type { ExamAttachment } from '../bank/question';
import { failureText } from '@/api/refusal';

const mostAtOnce = 3;
const mostOfAll = 9;

interface Photographed {
  attachments: ExamAttachment[];
}

/** The session that the question belongs to. */
interface Host {
  readonly user: { userOpenid: string };
  /** The answers can no longer be changed. */
  readonly locked: boolean;
  isAwaited: () => boolean;
  saveDraft: () => unknown;
  toast: (text: string) => unknown;
}

export class AnswerImages {
  private isWarned = false;

  constructor(private readonly host: Host) {}

  private mayChange(): boolean {
    return !this.host.locked && this.host.isAwaited();
  }

  async add(question: Photographed): Promise<void> {
    const room = () => mostOfAll - question.attachments.length;
    if (!this.mayChange() || room() <= 0) return;
    let paths: string[] = [];
    try {
      paths = await chooseImages(Math.min(mostAtOnce, room()));
    } catch {
      this.host.toast('相机或相册打不开，请检查权限后重试');
    }
    if (paths.length === 0 || !this.mayChange()) return;
    const added = paths.slice(0, room()).map((path) => ({ id: newId(), path, url: '' }));
    for (const image of added) question.attachments.push({ ...image, status: 'persisting' });
    this.host.saveDraft();
    await Promise.all(added.map(({ id }) => this.keep(question, id)));
  }

  private async keep(question: Photographed, id: string): Promise<void> {
    // Looked up, since the list's own entry is the one that the screen follows.
    const image = question.attachments.find((one) => one.id === id);
    if (!image) return;
    try {
      const kept = await keepFile(image.path);
      await removeFile(image.path);
      image.path = kept;
    } catch {
      if (!this.isWarned) this.host.toast('图片未能保存到本机，请等待上传完成');
      this.isWarned = true;
    }
    if (!question.attachments.includes(image)) await removeFile(image.path);
    else await this.upload(question, image);
  }

  /** Also the way to try again. */
  async upload(question: Photographed, image: ExamAttachment): Promise<void> {
    const isListed = () => question.attachments.includes(image);
    if (!this.mayChange() || image.status === 'uploading' || !isListed()) return;
    image.status = 'uploading';
    this.host.saveDraft();
    try {
      image.url = await uploadExamImage(image.path, this.host.user.userOpenid);
      image.status = 'done';
    } catch (failure) {
      image.status = 'error';
      if (isListed() && this.host.isAwaited()) this.host.toast(failureText(failure, '上传失败，请重试'));
    }
    this.host.saveDraft();
  }

  remove(question: Photographed, { id }: ExamAttachment): void {
    if (!this.mayChange()) return;
    const place = question.attachments.findIndex((one) => one.id === id);
    const removed = question.attachments.splice(place, place < 0 ? 0 : 1);
    this.host.saveDraft();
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
