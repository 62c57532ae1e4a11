// A student's unfinished work, kept on this phone under one key. Only what the disk has confirmed counts as kept.
import { storage, type StorageKey } from '@/platform/storage';

type DraftKey = Extract<StorageKey, `qrv:practice:${string}` | `qrv:exam:${string}`>;

export class DraftStore {
  private isWarned = false;

  constructor(
    readonly key: DraftKey,
    /** Tells the student that a save has failed: once, and again only after one has worked. */
    private readonly warn: () => unknown,
  ) {}

  read(): unknown {
    return storage.get(this.key);
  }

  /** True once the disk has confirmed it. */
  async save(draft: Record<string, unknown>): Promise<boolean> {
    try {
      await storage.save(this.key, draft);
      this.isWarned = false;
      return true;
    } catch {
      if (!this.isWarned) this.warn();
      this.isWarned = true;
      return false;
    }
  }

  remove(): void {
    storage.remove(this.key);
  }
}
