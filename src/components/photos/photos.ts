// The logic behind a row of photos: picking, uploading in order, retrying and removing. A photo that was first saved on
// the phone can also be retried after a restart. `PhotoPicker` draws the row.
import { record, text } from '@/api/read';
import { failureText } from '@/api/refusal';
import { keepFile, removeFile } from '@/platform/files';
import { chooseImages } from '@/platform/capture/chooseImages';
import { randomId } from '@/utils/randomId';
import { Turns } from '@/utils/turns';

export interface Photo {
  id: string;
  /** The file on this phone. */
  path: string;
  /** The photo's address once it has been uploaded. */
  url: string;
  /** The status is also "uploading" while the photo waits in the queue. */
  status: 'ready' | 'persisting' | 'uploading' | 'done' | 'error';
}

/** Reads a photo of a stored draft. An upload that was running has ended with its page. */
export function readPhoto(value: unknown): Photo {
  const { id, path, url } = record(value);
  return { id: text(id), path: text(path), url: text(url), status: url ? 'done' : 'error' };
}

export interface PhotoRules {
  /** How many can be picked at once. */
  atOnce: number;
  /** How many photos a row can hold; 0 means no limit. */
  most: number;
  /** How many uploads run in parallel, across all rows that share these rules; 0 means no limit. */
  running: number;
  /** Saves a permanent copy before the upload, for work that is kept in a draft on the phone. */
  keep: boolean;
  /** Uploads the file and resolves with the address of the stored picture. */
  upload(path: string, signal: AbortSignal): Promise<string>;
  mayChange(): boolean;
  changed(): void;
  toast: (text: string) => unknown;
}

const sharedTurns = new WeakMap<PhotoRules, Turns>();

export class Photos {
  private readonly turns: Turns;
  /** The running uploads, by photo id. */
  private readonly uploads = new Map<string, AbortController>();
  private isEnded = false;
  private isWarned = false;

  constructor(
    /** Pass a reactive list if a screen displays it, and a function if another list can take its place. */
    private readonly given: Photo[] | (() => Photo[]),
    private readonly rules: PhotoRules,
  ) {
    this.turns = sharedTurns.get(rules) ?? new Turns(rules.running || Infinity);
    sharedTurns.set(rules, this.turns);
  }

  private get list(): Photo[] {
    return typeof this.given === 'function' ? this.given() : this.given;
  }

  /** Resolves when the picked photos have been uploaded, or have failed. `pick` gets the number that may be picked. */
  async add(pick: (most: number) => Promise<string[]> = chooseImages): Promise<void> {
    if (!this.mayChange() || this.room() <= 0) return;
    const paths = await this.pick(pick);
    if (paths.length === 0 || !this.mayChange()) return;
    const first = this.list.length;
    for (const path of paths.slice(0, this.room()))
      this.list.push({ id: randomId(), path, url: '', status: 'persisting' });
    this.rules.changed();

    const uploads: Promise<void>[] = [];
    // The photos are read back from the list, because only its entries are reactive.
    for (const photo of this.list.slice(first)) {
      if (this.rules.keep) await this.copy(photo);
      uploads.push(this.has(photo) ? this.upload(photo) : removeFile(photo.path));
    }
    await Promise.all(uploads);
  }

  async retry(photo: Photo): Promise<void> {
    if (this.mayChange() && photo.status !== 'uploading' && this.has(photo)) await this.upload(photo);
  }

  /** Removes a photo and aborts its upload. */
  remove({ id }: Photo): void {
    const place = this.list.findIndex((photo) => photo.id === id);
    if (!this.mayChange() || place < 0) return;
    const removed = this.list.splice(place, 1);
    this.uploads.get(id)?.abort();
    this.rules.changed();
    // A photo that is still being copied has no copy to delete yet. The copying code deletes it when it finishes.
    forgetPhotos(removed.filter(({ status }) => status !== 'persisting'));
  }

  /** Aborts all uploads permanently, and leaves the list of photos unchanged. */
  end(): void {
    this.isEnded = true;
    for (const upload of this.uploads.values()) upload.abort();
  }

  private has({ id }: Photo): boolean {
    return this.list.some((photo) => photo.id === id);
  }

  /** Changes the photo in the list too, which may be a copy of the list that it was added to. */
  private change(changed: Photo, changes: Partial<Photo>): void {
    for (const photo of [changed, ...this.list]) if (photo.id === changed.id) Object.assign(photo, changes);
  }

  private mayChange(): boolean {
    return !this.isEnded && this.rules.mayChange();
  }

  private room(): number {
    return (this.rules.most || Infinity) - this.list.length;
  }

  private async pick(pick: (most: number) => Promise<string[]>): Promise<string[]> {
    try {
      return await pick(Math.min(this.rules.atOnce, this.room()));
    } catch {
      this.rules.toast('相机或相册打不开，请检查权限后重试');
      return [];
    }
  }

  private async copy(photo: Photo): Promise<void> {
    try {
      const kept = await keepFile(photo.path);
      await removeFile(photo.path);
      this.change(photo, { path: kept });
    } catch {
      if (!this.isWarned) this.rules.toast('图片未能保存到本机，请等待上传完成');
      this.isWarned = true;
    }
  }

  private async upload(photo: Photo): Promise<void> {
    if (this.isEnded) return;
    const stop = new AbortController();
    this.uploads.set(photo.id, stop);
    this.change(photo, { status: 'uploading' });
    this.rules.changed();
    try {
      const url = await this.turns.take(() => this.send(photo.path, stop.signal));
      this.change(photo, { url, status: 'done' });
    } catch (failure) {
      if (stop.signal.aborted) return;
      this.change(photo, { status: 'error' });
      if (this.mayChange()) this.rules.toast(failureText(failure, '上传失败，请重试'));
    } finally {
      this.uploads.delete(photo.id);
    }
    this.rules.changed();
  }

  /** An aborted upload frees its place in the queue at once, without waiting for the network. */
  private send(path: string, signal: AbortSignal): Promise<string> {
    signal.throwIfAborted();
    return new Promise((resolve, reject) => {
      signal.addEventListener('abort', () => reject(new Error('The upload was stopped.')));
      this.rules.upload(path, signal).then(resolve, reject);
    });
  }
}

export const isUploadPending = ({ status }: Photo): boolean =>
  status === 'persisting' || status === 'uploading';

/** Creates the entry for a photo that has already been uploaded. */
export const storedPhoto = (url: string, place: number): Photo => ({
  id: `stored-${place}`,
  path: '',
  url,
  status: 'done',
});

/** Deletes the local files of photos that will not be uploaded any more. */
export function forgetPhotos(photos: Photo[]): void {
  for (const { path } of photos) {
    removeFile(path).catch((error: unknown) => console.error('A photo was not removed.', error));
  }
}
