// The files that belong to accounts, such as uploads. They are stored beside the database, in one folder for each
// account, so that they are deleted with it. The records hold only their names.
import { randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

/** The account that a file belongs to, and the file's name. */
interface OwnedFile {
  userOpenid: string;
  name: string;
}

export class AccountFiles {
  private readonly folder: string;
  private readonly isTemporary: boolean;

  /** The files of a database in memory are in a temporary folder, which is deleted when the service closes. */
  constructor(database: string) {
    this.isTemporary = database === ':memory:';
    this.folder = this.isTemporary
      ? join(tmpdir(), `quorvi-${randomUUID()}`)
      : join(dirname(database), 'files');
  }

  pathOf = ({ userOpenid, name }: OwnedFile): string => join(this.folder, userOpenid, name);

  read = (file: OwnedFile): Buffer => readFileSync(this.pathOf(file));

  write(file: OwnedFile, content: Uint8Array): void {
    const path = this.pathOf(file);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, content);
  }

  move(file: OwnedFile, to: OwnedFile): void {
    mkdirSync(dirname(this.pathOf(to)), { recursive: true });
    // A request that was broken off may have moved the file already.
    if (existsSync(this.pathOf(file))) renameSync(this.pathOf(file), this.pathOf(to));
  }

  remove(file: OwnedFile): void {
    rmSync(this.pathOf(file), { force: true });
  }

  removeAllOf(userOpenid: string): void {
    rmSync(join(this.folder, userOpenid), { recursive: true, force: true });
  }

  close(): void {
    if (this.isTemporary) rmSync(this.folder, { recursive: true, force: true });
  }
}
