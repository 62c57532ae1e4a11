// Files on the phone: pictures, recordings, downloads. A file is named by a path of our own ("file:/kept/….jpg"), which
// is still good after a restart once the file is kept.
import { shallowReactive } from 'vue';
import { openDisk, type Disk } from './disk';
import { PlatformFailure } from './failure';

const KEPT = 'file:/kept/';

const temporary = new Map<string, File>();

let opening: Promise<Disk<File>> | undefined;
const disk = () => (opening ??= openDisk<File>('quorvi-files'));

/** Takes in a file for this run of the app and gives its path. */
export function addFile(file: File): string {
  const path = newPath('file:/temporary/', file);
  temporary.set(path, file);
  return path;
}

/** Copies a file to where restarts leave it. Resolves with the copy's path once the copy is on the disk. */
export async function keepFile(path: string): Promise<string> {
  const file = await readFile(path);
  const kept = newPath(KEPT, file);
  await (await disk()).write(kept, file, 'strict');
  return kept;
}

function newPath(folder: string, file: File): string {
  const ending = /\.\w+$/.exec(file.name)?.[0] ?? '';
  return `${folder}${crypto.randomUUID()}${ending}`;
}

export async function readFile(path: string): Promise<File> {
  const file = temporary.get(path) ?? (path.startsWith(KEPT) ? await (await disk()).read(path) : undefined);
  if (!file) throw new PlatformFailure('readFile:fail no such file');
  return file;
}

/** The file as a data URL, "data:image/png;base64,…". */
export async function readBase64(path: string): Promise<string> {
  const file = await readFile(path);
  const bytes = new Uint8Array(await file.arrayBuffer());
  let binary = '';
  // In parts, because a call takes only so many arguments.
  for (let at = 0; at < bytes.length; at += 8192) {
    binary += String.fromCharCode(...bytes.subarray(at, at + 8192));
  }
  return `data:${file.type};base64,${btoa(binary)}`;
}

const urls = shallowReactive(new Map<string, string>());
const asked = new Set<string>();

/**
 * What an <img> shows for a path; other addresses stay as they are. A kept file is read first: until then this is "",
 * and a template that uses it is drawn again.
 */
export function fileUrl(path: string): string {
  if (!path.startsWith('file:')) return path;
  if (!asked.has(path)) {
    asked.add(path);
    readFile(path).then(
      (file) => urls.set(path, URL.createObjectURL(file)),
      (error: unknown) => console.error('A file cannot be shown.', error),
    );
  }
  return urls.get(path) ?? '';
}

/** Shows a file of the phone or a web address outside the app. */
export async function openDocument(path: string): Promise<void> {
  if (/^https?:/i.test(path)) return openTab(path);
  const file = await readFile(path);
  // Only a PDF opens in a tab: a page or a drawing with scripts would run there with the app's own rights.
  if (file.type !== 'application/pdf' && !path.endsWith('.pdf')) return saveAs(file);
  openTab(URL.createObjectURL(new Blob([file], { type: 'application/pdf' })));
}

function openTab(url: string): void {
  const tab = window.open(url);
  if (!tab) throw new PlatformFailure('openDocument:fail blocked');
  tab.opener = null;
}

function saveAs(file: File): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = file.name;
  link.click();
}
