// Creates the service from the environment variables: DATA (the database's folder), SMS_CODE, CLOCK and PORT.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { readDate } from '@/utils/dateUtils';
import { createService, type Service } from './service';

/** Stops the process with one sentence that says what is wrong and how to fix it. */
function giveUp(sentence: string): never {
  console.error(sentence);
  process.exit(1);
}

export function portOfEnvironment(command = 'npm start'): number {
  const named = process.env.PORT || '21000';
  const port = /^\d+$/.test(named) ? Number(named) : 0;
  return port > 0 && port < 65_536
    ? port
    : giveUp(`PORT is "${named}", but must be a number from 1 to 65535: PORT=21001 ${command}`);
}

export const giveUpPort = (port: number, why: string, command = 'npm start'): never =>
  giveUp(`Port ${port} ${why}. Choose another one: PORT=${port === 21001 ? 21002 : 21001} ${command}`);

export function giveUpHost(failure: Error): never {
  if (!process.env.HOST) throw failure;
  return giveUp(
    `HOST is "${process.env.HOST}", but must be an address of this machine (${failure.message}). HOST=0.0.0.0 lets others in; without it, only this machine can open the app.`,
  );
}

/**
 * Whether the service answers a request that was sent to this host name. A web page elsewhere could point its own name at
 * this machine, and would then reach the service from the browser of whoever opens that page. So only this machine's own
 * names count, unless HOST or a proxy opens the service to others.
 */
export const answersTo = (host = ''): boolean =>
  !!process.env.HOST || !!process.env.BEHIND_PROXY || /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/i.test(host);

/** CLOCK names the time in China at which the service's clock starts. From there it runs at the normal speed. */
function clockOfEnvironment(): () => Date {
  const named = process.env.CLOCK;
  const ahead = named ? readDate(named).getTime() - Date.now() : 0;
  if (Number.isNaN(ahead))
    giveUp(`CLOCK is "${named}", but must be a time in China: CLOCK="2026-03-09 06:30"`);
  return () => new Date(Date.now() + ahead);
}

export function serviceOfEnvironment(folder: string): Service {
  const data = process.env.DATA || folder;
  const database = join(data, 'quorvi.db');
  try {
    mkdirSync(data, { recursive: true });
    const service = createService({ database, now: clockOfEnvironment(), smsCode: process.env.SMS_CODE });
    service.store.check();
    return service;
  } catch (failure) {
    const reason = failure instanceof Error ? failure.message : String(failure);
    return giveUp(
      `The data in ${database} can't be used (${reason}): move its folder aside to begin anew, or name another one with DATA=folder.`,
    );
  }
}
