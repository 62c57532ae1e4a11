/*
 * Opens two small pages in a shell with an address in memory, and reads from the simulated device
 * which orientation was asked for last. The film page holds the screen, and the list page covers
 * it.
 */
import { render } from '@testing-library/vue';
import { expect, it, onTestFinished } from 'vitest';
import { defineComponent, h, ref } from 'vue';
import type { Orientation } from '@/platform/orientation';
import { deviceState, resetDevice } from '@/platform/simulated/device';
import { createShell, memoryAddress, type Route } from '@/shell';
import { useOrientation } from './useOrientation';

function page(route: string, setUp = () => {}): Route {
  const component = defineComponent(() => {
    setUp();
    return () => h('p');
  });
  return { route, title: route, load: () => Promise.resolve({ default: component }) };
}

it('holds the screen only while its page is in front', async () => {
  const turned = ref<Orientation>('landscape');
  const routes = [page('/pages/list'), page('/pages/film', () => useOrientation(turned))];
  const shell = createShell({ routes, address: memoryAddress() });
  render(shell.root);
  onTestFinished(() => shell.stop().then(resetDevice));
  const held = () => deviceState().calls[0]?.detail;

  await shell.push('/pages/film');
  expect(held()).toBe('landscape');
  // The film page stays open beneath the list, so going back locks the screen again.
  await shell.push('/pages/list');
  expect(held()).toBe('free');
  await shell.back();
  expect(held()).toBe('landscape');
  // The watcher in `useOrientation` is synchronous, so the new lock can be read without waiting.
  turned.value = 'portrait';
  expect(held()).toBe('portrait');
  await shell.back();
  expect(held()).toBe('free');
});
