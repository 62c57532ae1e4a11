// Pictures and recordings on their way to the file store. Both uploads resolve with the address of the stored file;
// one that names an `owner` is never sent under another's login.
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

/** The whole reply to a file, whatever its code. `url` is a path of the system root, or a whole address. */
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
  // This service names the file beside `code` instead of under `data`, and may leave `code` out.
  if (reply.status !== 200 || ![0, 200].includes(reply.code) || !address)
    throw new Refusal(reply.msg || failure, reply);
  return address;
}
