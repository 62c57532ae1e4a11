// The files on the phone: pictures, recordings and downloads. A file is named by a path such as
// "file:/kept/…/answer.jpg". Only the files that `keepFile` has stored are still there after a restart.
import { shallowReactive } from 'vue';
import { randomId } from '@/utils/randomId';
import { diskOnFirstUse } from './disk';
import { PlatformFailure } from './failure';

const KEPT = 'file:/kept/';

const temporary = new Map<string, Blob>();

const disk = diskOnFirstUse<Blob>('quorvi-files');

/** Adds a file, which exists until the app restarts, and returns its path. */
export function addFile(file: File): string {
  const path = newPath('file:/temporary/', file.name);
  temporary.set(path, file);
  return path;
}

/** Stores a copy of the file that outlasts restarts. Resolves with the copy's path once the copy is on the disk. */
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

/** Deletes a file. An <img> that already shows it keeps its picture until the app restarts. */
export async function removeFile(path: string): Promise<void> {
  temporary.delete(path);
  if (path.startsWith(KEPT)) await (await disk()).write(path, undefined, 'relaxed');
}

/** Resolves with the paths of all files, both temporary and kept. */
export async function allFiles(): Promise<string[]> {
  const kept = await (await disk()).readAll();
  return [...temporary.keys(), ...kept.keys()];
}

/** Resolves with the paths of all kept pictures. */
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

/** Resolves with the file as a data URL, "data:image/png;base64,…". */
export async function readBase64(path: string): Promise<string> {
  const file = await readFile(path);
  const bytes = new Uint8Array(await file.arrayBuffer());
  let binary = '';
  // The bytes are converted in parts, because the number of arguments of a call is limited.
  for (let at = 0; at < bytes.length; at += 8192) {
    binary += String.fromCharCode(...bytes.subarray(at, at + 8192));
  }
  return `data:${file.type};base64,${btoa(binary)}`;
}

const urls = shallowReactive(new Map<string, string>());
const asked = new Set<string>();

/**
 * Returns the address under which an <img> can show the file. Addresses that are not file paths are returned unchanged.
 * While the file is being read, the address is "". It is reactive, so a template that uses it is drawn again
 * afterwards.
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

/** Opens a file or a web address outside the app. A file that cannot be shown is saved under `name` instead. */
export async function openDocument(path: string, name = fileName(path)): Promise<void> {
  if (/^https?:/i.test(path)) {
    if (!openTab(path)) throw new PlatformFailure('openDocument:fail blocked');
    return;
  }
  const file = await readFile(path);
  // Only a PDF opens in a tab. The scripts of an HTML or SVG file would run there with the app's own rights.
  const isPdf = file.type === 'application/pdf' || /\.pdf$/i.test(path);
  const pdf = new Blob([file], { type: 'application/pdf' });
  // If the tap was long ago, the browser may block the new tab. It still allows the file to be saved.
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
