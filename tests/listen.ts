import { parseJson } from '@/utils/json';

/**
 * Notes the calls whose address has this part, and may answer them in the service's place:
 * openApp({ answer: listen('getAppTabCourse').answer }). `heard` has each call's last segment and query,
 * "getAppTabCourse tabs=管英", and `bodies` the JSON that it sent, undefined where it sent none.
 */
export function listen(part: string, reply?: () => Response | Promise<Response> | undefined) {
  const heard: string[] = [];
  const bodies: unknown[] = [];
  const answer = (request: Request) => {
    const { pathname, searchParams } = new URL(request.url);
    if (!pathname.includes(part)) return undefined;
    const place = heard.length;
    heard.push([pathname.split('/').at(-1), ...[...searchParams].map((pair) => pair.join('='))].join(' '));
    const body = request.clone().text();
    void body.then((text) => (bodies[place] = text === '' ? undefined : parseJson(text)));
    return reply?.();
  };
  return { heard, bodies, answer };
}
