// Files on the phone: pictures, recordings, downloads. A file is named by a path of our own ("file:/kept/…/answer.jpg"),
// which is still good after a restart once the file is kept.
import { shallowReactive } from 'vue';
import { randomId } from '@/utils/randomId';
import { diskOnFirstUse } from './disk';
import { PlatformFailure } from './failure';

const KEPT = 'file:/kept/';

const temporary = new Map<string, Blob>();

const disk = diskOnFirstUse<Blob>('quorvi-files');

/** Takes in a file for this run of the app and gives its path. */
export function addFile(file: File): string {
  const path = newPath('file:/temporary/', file.name);
  temporary.set(path, file);
  return path;
}

/** Copies a file to where restarts leave it. Resolves with the copy's path once the copy is on the disk. */
export async function keepFile(path: string): Promise<string> {
  const file = await readFile(path);
  const kept = newPath(KEPT, fileName(path));
  await (await disk()).write(kept, file, 'strict');
  const shown = urls.get(path);
  if (shown !== undefined) {
    asked.add(kept);
    urls.set(kept, shown);
  }
  return kept;
}

/** Frees a file's place. Where it is shown already, it stays to be seen until the app starts anew. */
export async function removeFile(path: string): Promise<void> {
  temporary.delete(path);
  if (path.startsWith(KEPT)) await (await disk()).write(path, undefined, 'relaxed');
}

/** The paths of all files, kept or not. */
export async function allFiles(): Promise<string[]> {
  const kept = await (await disk()).readAll();
  return [...temporary.keys(), ...kept.keys()];
}

/** The paths of the kept files that are pictures. */
export async function keptPhotos(): Promise<string[]> {
  const files = await (await disk()).readAll();
  return [...files].filter(([, file]) => file.type.startsWith('image/')).map(([path]) => path);
}

const newPath = (folder: string, name: string) => `${folder}${randomId()}/${name.replaceAll('/', '_')}`;

export const fileName = (path: string): string => path.slice(path.lastIndexOf('/') + 1);

export async function readFile(path: string): Promise<Blob> {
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

/** Shows a file of the phone or a web address outside the app. A file that gets saved takes this `name`. */
export async function openDocument(path: string, name = fileName(path)): Promise<void> {
  if (/^https?:/i.test(path)) {
    if (!openTab(path)) throw new PlatformFailure('openDocument:fail blocked');
    return;
  }
  const file = await readFile(path);
  // Only a PDF opens in a tab: a page or a drawing with scripts would run there with the app's own rights.
  const isPdf = file.type === 'application/pdf' || /\.pdf$/i.test(path);
  const pdf = new Blob([file], { type: 'application/pdf' });
  // A browser may hold a tab back when the download took long after the tap, but no file.
  if (!isPdf || !openTab(URL.createObjectURL(pdf))) saveAs(file, name);
}

function openTab(url: string): boolean {
  const tab = window.open(url);
  if (tab) tab.opener = null;
  return tab !== null;
}

/** Hands a file to the browser as a download. */
export function saveAs(file: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.click();
}
