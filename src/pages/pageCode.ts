// Where the code of each page lies. This list grows with every page and every file that pages share, so it is no part of
// the first load.
import { isStaffPage } from '@/features/staff/staffPages';
import type { Route } from '@/shell';
import type { Component } from 'vue';

const files = import.meta.glob<{ default: Component }>([
  './**/*.vue',
  '!./**/parts/**',
  '!./index/index.vue',
]);

export async function loadPage(page: Omit<Route, 'load'>): Promise<{ default: Component }> {
  const load = files[`${page.route.replace('/pages', '.')}.vue`];
  if (!load) throw new Error(`${page.route} has no file.`);
  if (!isStaffPage(page.route)) return load();
  const [code, { guardEntry }] = await Promise.all([load(), import('@/features/staff/guardEntry')]);
  return { default: guardEntry(code.default, page) };
}
