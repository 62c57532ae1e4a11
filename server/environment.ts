// The service as the environment describes it: DATA (folder of the database), SMS_CODE, PORT.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { createService, type Service } from './service';

export const port = Number(process.env.PORT ?? 21000);

export function serviceOfEnvironment(folder: string): Service {
  const data = process.env.DATA ?? folder;
  mkdirSync(data, { recursive: true });
  return createService({ database: join(data, 'quorvi.db'), smsCode: process.env.SMS_CODE });
}
