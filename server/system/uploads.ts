// Stores the pictures and recordings that the app uploads. A file's type is read from its first bytes, and the service
// chooses its name. Its content is a file (files/accountFiles.ts), so looking at an upload's record costs next to nothing.
import { randomBytes } from 'node:crypto';
import { calls, open, refuse, withFile, type Call } from '../call';
import { fileNotFound, storedFile } from '../files/downloads';
import { kind, type Stored } from '../records';

interface Upload extends Stored {
  name: string;
  userOpenid: string;
  type: string;
  /** In bytes. */
  size: number;
}

const uploads = kind<Upload>('upload', undefined, [['userOpenid', 'size']]);

const megabyte = 1024 * 1024;

/** What one account may upload in all. The app's photos have about 0.5 MB, so this is ten on every day of a year. */
const quota = { bytes: 2048 * megabyte, files: 10_000 };

function refuseOverQuota(call: Call, size: number): void {
  const { userOpenid } = call.account;
  const [stored] = call.records(uploads).tally({ userOpenid }, { by: 'userOpenid', sum: 'size' });
  if (stored && (stored.sum + size > quota.bytes || stored.count >= quota.files))
    refuse('您上传的文件已达上限（2GB或1万个），无法继续上传，请联系客服', 413);
}

const pictures: [ending: string, type: string, start: RegExp][] = [
  ['jpg', 'image/jpeg', /^\xff\xd8\xff/],
  ['png', 'image/png', /^\x89PNG\r\n/],
  ['gif', 'image/gif', /^GIF8/],
  ['webp', 'image/webp', /^RIFF[^]{4}WEBP/],
];
const recordings: typeof pictures = [['mp3', 'audio/mpeg', /^(ID3|\xff[\xe2-\xfb])/]];

function keep(call: Call, allowed: typeof pictures, what: string) {
  const file = call.file('file') ?? refuse('请选择文件', 400);
  if (file.length > 10 * megabyte) refuse('文件不能超过10MB', 413);
  const start = Buffer.from(file.subarray(0, 16)).toString('latin1');
  const found = allowed.find(([, , pattern]) => pattern.test(start)) ?? refuse(`只能上传${what}`, 415);
  const [ending, type] = found;
  refuseOverQuota(call, file.length);
  const name = `${randomBytes(12).toString('hex')}.${ending}`;
  const { userOpenid } = call.account;
  const { id } = call.records(uploads).add({ name, userOpenid, type, size: file.length });
  call.store.files.write({ userOpenid, name }, file);
  return Response.json({ code: 200, msg: '', name: `/system/files/${id}/${name}` });
}

const samplePicture = /^\/static\/sample\/[\w-]{1,40}\.svg$/;

function uploadAt(call: Call, address: string): Upload | undefined {
  const [, id, name] = /^\/system\/files\/(\d{1,15})\/(.+)$/.exec(address) ?? [];
  const upload = id ? call.records(uploads).get(Number(id)) : undefined;
  return upload?.name === name ? upload : undefined;
}

const isKnownPicture = (call: Call, address: string) =>
  samplePicture.test(address) || uploadAt(call, address)?.type.startsWith('image/') === true;

/** Refuses an address that is neither an uploaded picture nor a sample, because other users' phones will fetch it. */
export const knownPicture = (call: Call, address: string): string =>
  isKnownPicture(call, address) ? address : refuse('图片无效，请重新上传', 400);

/**
 * Refuses markup with a picture that is neither an upload nor a sample. Its address must be the first attribute. An
 * editor completes addresses with the app's host, which is removed again, so that no other host can pass for it.
 */
export function checkPictures(call: Call, sent: string): string {
  const markup = sent.replace(
    /(<img\s+src=["'])https?:\/\/[^/"'<>]+(?=\/(?:system\/files|static\/sample)\/)/gi,
    '$1',
  );
  for (const [, address = ''] of markup.matchAll(/<(?:img|image)(?![a-z])(?:\s+src=["']([^"'<>]*)["'])?/gi))
    if (!isKnownPicture(call, address)) refuse('文中有来自其他网站的图片，请删除后再提交', 400);
  return markup;
}

/** The file at this address, when it was the caller who uploaded it. */
export function ownUpload(call: Call, address: string): Upload | undefined {
  const upload = uploadAt(call, address);
  return upload?.userOpenid === call.account.userOpenid ? upload : undefined;
}

/** Gives the file at this address to the account that has received it, so that it outlives the account of its sender. */
export function handOverUpload(
  call: Call,
  address: string,
  { from, to }: Record<'from' | 'to', string>,
): void {
  const upload = uploadAt(call, address);
  if (upload?.userOpenid !== from) return;
  call.records(uploads).change(upload.id, { userOpenid: to });
  call.store.files.move(upload, { ...upload, userOpenid: to });
}

export const isOwnPicture = (call: Call, address: string): boolean =>
  ownUpload(call, address)?.type.startsWith('image/') ?? false;

export default calls({
  'POST /api/uploadImg': withFile((call) => keep(call, pictures, 'JPG、PNG、GIF或WebP图片')),
  'POST /api/uploadFileToDic': withFile((call) => keep(call, recordings, 'MP3录音')),

  'GET /files/:id/:name': open((call) => {
    const upload = call.records(uploads).get(call.number('id'));
    if (upload?.name !== call.text('name')) return fileNotFound();
    return storedFile(call.store.files.pathOf(upload), {
      'Content-Type': upload.type,
      'Cache-Control': 'private, max-age=31536000, immutable',
      'X-Content-Type-Options': 'nosniff',
    });
  }),
});
