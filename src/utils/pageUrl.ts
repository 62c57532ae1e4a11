// Page arguments: encoded once here, decoded once by the shell. Pages decode nothing.

type Argument = string | number | boolean | object | null | undefined;

/** The address of a page with its arguments. Objects travel as JSON; absent values are left out. */
export const pageUrl: (route: PageRoute, args?: Record<string, Argument>) => PageUrl = withArguments;

/** Does the same for a route that is known only at run time. */
export function withArguments<Route extends string>(
  route: Route,
  args: Record<string, Argument> = {},
): Route | `${Route}?${string}` {
  const pairs = Object.entries(args).flatMap(([name, value]) => {
    if (value === undefined || value === null) return [];
    const text = typeof value === 'object' ? JSON.stringify(value) : String(value);
    return [`${encodeURIComponent(name)}=${encodeURIComponent(text)}`];
  });
  return pairs.length ? `${route}?${pairs.join('&')}` : route;
}
