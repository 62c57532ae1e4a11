/**
 * Notes the calls whose address has this part, "getAppTabCourse tabs=管英", and may answer them in the service's place:
 * openApp({ answer: listen('getAppTabCourse').answer }).
 */
export function listen(part: string, reply?: () => Response | Promise<Response>) {
  const heard: string[] = [];
  const answer = ({ url }: Request) => {
    const { pathname, searchParams } = new URL(url);
    if (!pathname.includes(part)) return undefined;
    heard.push([pathname.split('/').at(-1), ...[...searchParams].map((pair) => pair.join('='))].join(' '));
    return reply?.();
  };
  return { heard, answer };
}
