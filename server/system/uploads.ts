// Stores the pictures and recordings that the app uploads. A file's type is read from its first bytes, and the service
// chooses its name.
import { randomBytes } from 'node:crypto';
import { calls, open, refuse, withFile, type Call } from '../call';
import { fileNotFound } from '../files/downloads';
import { kind, type Stored } from '../records';

interface Upload extends Stored {
  name: string;
  userOpenid: string;
  type: string;
  content: string;
}

const uploads = kind<Upload>('upload');

const megabyte = 1024 * 1024;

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
  const name = `${randomBytes(12).toString('hex')}.${ending}`;
  const { id } = call.records(uploads).add({
    name,
    userOpenid: call.account.userOpenid,
    type,
    content: Buffer.from(file).toString('base64'),
  });
  return Response.json({ code: 200, msg: '', name: `/system/files/${id}/${name}` });
}

const samplePicture = /^\/static\/sample\/[\w-]{1,40}\.svg$/;

function uploadAt(call: Call, address: string): Upload | undefined {
  const [, id, name] = /^\/system\/files\/(\d{1,15})\/(.+)$/.exec(address) ?? [];
  const upload = id ? call.records(uploads).get(Number(id)) : undefined;
  return upload?.name === name ? upload : undefined;
}

/** Refuses an address that is neither an uploaded picture nor a sample, because other users' phones will fetch it. */
export function knownPicture(call: Call, address: string): string {
  const isUploaded = uploadAt(call, address)?.type.startsWith('image/');
  return isUploaded || samplePicture.test(address) ? address : refuse('图片无效，请重新上传', 400);
}

/** Refuses markup with a picture that is neither an upload nor a sample. Its address must be the first attribute. */
export function checkPictures(call: Call, markup: string): string {
  for (const [, address = ''] of markup.matchAll(/<(?:img|image)(?![a-z])(?:\s+src=["']([^"'<>]*)["'])?/gi))
    knownPicture(call, address);
  return markup;
}

/** The file at this address, when it was the caller who uploaded it. */
export function ownUpload(call: Call, address: string): Upload | undefined {
  const upload = uploadAt(call, address);
  return upload?.userOpenid === call.account.userOpenid ? upload : undefined;
}

export const isOwnPicture = (call: Call, address: string): boolean =>
  ownUpload(call, address)?.type.startsWith('image/') ?? false;

export default calls({
  'POST /api/uploadImg': withFile((call) => keep(call, pictures, 'JPG、PNG、GIF或WebP图片')),
  'POST /api/uploadFileToDic': withFile((call) => keep(call, recordings, 'MP3录音')),

  'GET /files/:id/:name': open((call) => {
    const upload = call.records(uploads).get(call.number('id'));
    if (upload?.name !== call.text('name')) return fileNotFound();
    return new Response(Buffer.from(upload.content, 'base64'), {
      headers: {
        'Content-Type': upload.type,
        'Cache-Control': 'private, max-age=31536000, immutable',
        'X-Content-Type-Options': 'nosniff',
      },
    });
  }),
});
