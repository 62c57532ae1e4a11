// Pictures and recordings on their way to the file store. Both calls resolve with the address of the stored file;
// one that names an `owner` is never sent under another's login.
import { record, text } from './read';
import { Refusal } from './refusal';
import { Request } from './request';
import { systemUrl } from './roots';
import { hear } from './service';

const client = new Request({ host: systemUrl, header: { Authorization: 'Bearer ', loginType: 'app' } });

export const uploadImage = (filePath: string, owner?: string): Promise<string> =>
  upload('/api/uploadImg', filePath, {}, '图片上传失败', owner);

export const uploadToFolder = (filePath: string, dic: string, owner?: string): Promise<string> =>
  upload('/api/uploadFileToDic', filePath, { dic }, '文件上传失败', owner);

async function upload(
  path: string,
  filePath: string,
  form: Record<string, string>,
  failure: string,
  owner?: string,
) {
  const options = { brief: false, showLoading: false };
  const reply = await hear(owner, () => client.upload(path, filePath, 'file', form, options));
  const address = text(record(reply.body).name);
  // This service names the file beside `code` instead of under `data`, and may leave `code` out.
  if (reply.status !== 200 || ![0, 200].includes(reply.code) || !address)
    throw new Refusal(reply.msg || failure, reply);
  return address;
}
