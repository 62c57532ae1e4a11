// Uploads pictures and recordings to the file store. Both functions resolve with the address of the stored file. An
// upload that names an `owner` is never sent under another account's login.
import { record, text } from './read';
import { Refusal } from './refusal';
import { Request } from './request';
import { systemUrl } from './roots';
import { hear } from './service';

const client = new Request({ host: systemUrl, header: { Authorization: 'Bearer ', loginType: 'app' } });

export const uploadImage = (filePath: string, owner?: string, signal?: AbortSignal): Promise<string> =>
  upload('/api/uploadImg', filePath, {}, '图片上传失败', owner, signal);

export const uploadToFolder = (filePath: string, dic: string, owner?: string): Promise<string> =>
  upload('/api/uploadFileToDic', filePath, { dic }, '文件上传失败', owner);

/** Uploads a file and resolves with the whole response. `url` is a path under the system root, or a full address. */
export const sendFile = (
  url: string,
  filePath: string,
  { form, owner, signal }: { form?: Record<string, string>; owner?: string; signal?: AbortSignal } = {},
) =>
  hear(owner, () => {
    const task = client.upload(url, filePath, 'file', form, { brief: false, showLoading: false });
    signal?.addEventListener('abort', () => void task.abort());
    return task;
  });

async function upload(
  path: string,
  filePath: string,
  form: Record<string, string>,
  failure: string,
  owner?: string,
  signal?: AbortSignal,
) {
  const reply = await sendFile(path, filePath, { form, owner, signal });
  const address = text(record(reply.body).name);
  // This endpoint puts the file's address beside `code` instead of under `data`, and may leave out `code`.
  if (reply.status !== 200 || ![0, 200].includes(reply.code) || !address)
    throw new Refusal(reply.msg || failure, reply);
  return address;
}
