// Helpers for files that are downloaded without a token, such as PDFs and uploads.
import { randomBytes } from 'node:crypto';

/** A name that nobody can guess. It is all that protects a file which is not public. */
export const randomName = (ending = ''): string => randomBytes(16).toString('hex') + ending;

export const fileNotFound = (): Response => new Response('', { status: 404 });

const storedFiles = new WeakMap<Response, string>();

/** Answers with the file at this path. Its content is read only when `inRange` knows which part is wanted. */
export function storedFile(path: string, headers: Record<string, string>): Response {
  const response = new Response(null, { headers });
  storedFiles.set(response, path);
  return response;
}

export const storedFileOf = (response: Response): string | undefined => storedFiles.get(response);

const pdfHeaders = { 'Content-Type': 'application/pdf' };

export const storedPdf = (path: string): Response => storedFile(path, pdfHeaders);

export const pdfResponse = (file: Uint8Array<ArrayBuffer>): Response =>
  new Response(file, { headers: pdfHeaders });
