/*
 * Draws two charts with a stub for their host, makes the first one fail with a tap and then
 * retries it. The stub's button carries the id that it was given, so the ids can be read from the
 * page.
 */
import { fireEvent, render, screen } from '@testing-library/vue';
import { beforeAll, expect, it } from 'vitest';
import { installStore, openStore, withExpiry } from '@/platform/storage';
import StudyChart from './StudyChart.vue';

/** A chart that fails when it is tapped. */
const ChartHost = {
  props: ['moduleParam'],
  emits: ['error'],
  template: '<button :id="moduleParam.id" @click="$emit(\'error\')">图表</button>',
};

// The retry button asks whether the login has ended.
beforeAll(async () => installStore(withExpiry(await openStore('charts'))));

it('draws a chart that failed anew, under an id that no other chart has had', async () => {
  const show = () => render(StudyChart, { props: { option: {} }, global: { stubs: { ChartHost } } });
  show();
  show();
  const ids = () => screen.getAllByText('图表').map(({ id }) => id);
  const [first, second] = ids();
  await fireEvent.click(screen.getAllByText('图表')[0] ?? document.body);
  expect(screen.getByText('图表加载失败')).toBeTruthy();
  await fireEvent.click(screen.getByText('重新加载'));
  const [again] = ids();
  // The set has three members only if the redrawn chart took neither its own former id nor that of
  // its neighbour.
  expect(new Set([first, second, again]).size).toBe(3);
});
