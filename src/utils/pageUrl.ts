// Page arguments: encoded once here, decoded once by the shell. Pages decode nothing.

type Argument = string | number | boolean | object | null | undefined;

/** The address of a page with its arguments. Objects travel as JSON; absent values are left out. */
export function pageUrl(route: string, args: Record<string, Argument> = {}): string {
  const pairs = Object.entries(args).flatMap(([name, value]) => {
    if (value === undefined || value === null) return [];
    const text = typeof value === 'object' ? JSON.stringify(value) : String(value);
    return [`${encodeURIComponent(name)}=${encodeURIComponent(text)}`];
  });
  return pairs.length ? `${route}?${pairs.join('&')}` : route;
}
