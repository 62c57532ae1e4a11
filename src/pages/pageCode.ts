// Where the code of each page lies. This list grows with every page and every file that pages share, so it is no part of
// the first load.
import type { Component } from 'vue';

const files = import.meta.glob<{ default: Component }>(['./**/*.vue', '!./**/parts/**']);

export async function loadPage(route: string): Promise<{ default: Component }> {
  const load = files[`${route.replace('/pages', '.')}.vue`];
  if (!load) throw new Error(`${route} has no file.`);
  return load();
}
