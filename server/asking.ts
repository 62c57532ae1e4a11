// A test helper that sends requests to the service in the same process.
import type { Service } from './service';

export interface Reply {
  code: number;
  data: unknown;
  msg: string;
}

export type Ask = (call: string, sent?: object) => Promise<Reply>;

/** Takes requests such as "GET /system/api/…". A GET sends its data as a query, other methods as JSON or as a form. */
export function asking(service: Service, token?: string): Ask {
  return async (call, sent = {}) => {
    const [method = '', path = ''] = call.split(' ');
    const headers = token === undefined ? undefined : { Authorization: `Bearer ${token}` };
    const query = method === 'GET' ? `?${new URLSearchParams(Object.entries(sent)).toString()}` : '';
    const body = sent instanceof FormData ? sent : JSON.stringify(sent);
    const response = await service.request(path + query, {
      method,
      headers,
      ...(method !== 'GET' && { body }),
    });
    return (await response.json()) as Reply;
  };
}

export const askingAs = (service: Service, phone: string): Ask =>
  asking(service, service.signIn(phone).token);

/** The most processor time, in ms, that passes between two answers to somebody else until the work is done. */
export async function longestWait(service: Service, work: Promise<unknown>): Promise<number> {
  const state = { isDone: false };
  void work.finally(() => (state.isDone = true));
  let longest = 0;
  while (!state.isDone) {
    const start = process.cpuUsage();
    await asking(service)('GET /system/api/noToken/appIndexPop/getAppPop');
    await new Promise(setImmediate);
    const { user, system } = process.cpuUsage(start);
    longest = Math.max(longest, (user + system) / 1000);
  }
  return longest;
}
