// Adding up and grouping, for the app and the local service alike.

export const sum = (values: number[]): number => values.reduce((total, value) => total + value, 0);

/** The items under their common names, in the order in which those first occur. No group is empty. */
export function grouped<Item>(
  items: Item[],
  nameOf: (item: Item) => string,
): [name: string, items: [Item, ...Item[]]][] {
  const groups = new Map<string, [Item, ...Item[]]>();
  for (const item of items) {
    const name = nameOf(item);
    const group = groups.get(name);
    if (group) group.push(item);
    else groups.set(name, [item]);
  }
  return [...groups];
}
