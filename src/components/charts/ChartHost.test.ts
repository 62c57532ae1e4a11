import { cleanup, render, waitFor } from '@testing-library/vue';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import ChartHost from './ChartHost.vue';
import { loadCharts } from './loadCharts';
import * as renderer from './renderer';

const chart = { on: vi.fn(), setOption: vi.fn(), resize: vi.fn(), dispose: vi.fn() };
const createChart = vi.fn(() => chart);
/** The library itself needs a canvas. */
const library: { createChart: (box: HTMLElement) => unknown } = renderer;

/** Tells the hosts of a new size, or that they came into view. */
let notice: { size: () => void; sight: () => void };

beforeEach(() => {
  vi.clearAllMocks();
  vi.spyOn(library, 'createChart').mockImplementation(createChart);
  const observer = (tell: (callback: () => void) => void) =>
    class {
      constructor(callback: (entries: { isIntersecting: boolean }[]) => void) {
        tell(() => callback([{ isIntersecting: true }]));
      }
      observe() {}
      disconnect() {}
    };
  vi.stubGlobal(
    'ResizeObserver',
    observer((size) => (notice = { ...notice, size })),
  );
  vi.stubGlobal(
    'IntersectionObserver',
    observer((sight) => (notice = { ...notice, sight })),
  );
});
afterEach(cleanup);

const bars = { series: [{ type: 'bar' as const, data: [3, 5] }] };
const lines = { series: [{ type: 'line' as const, data: [4] }] };

it('draws once its box has a size, replaces the option as a whole, and ends with the page', async () => {
  const host = render(ChartHost, { props: { optionData: bars } });
  await loadCharts();
  notice.sight();
  expect(createChart).not.toHaveBeenCalled();

  const box = host.container.firstElementChild;
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(300);
  vi.spyOn(Element.prototype, 'clientHeight', 'get').mockReturnValue(200);
  notice.size();
  await waitFor(() => expect(createChart).toHaveBeenCalledExactlyOnceWith(box));
  expect(chart.setOption).toHaveBeenLastCalledWith(bars, { notMerge: true });

  await host.rerender({ optionData: {} });
  await host.rerender({ optionData: lines });
  expect(chart.setOption).toHaveBeenCalledTimes(2);
  expect(chart.setOption).toHaveBeenLastCalledWith(lines, { notMerge: true });

  notice.size();
  expect(chart.resize).toHaveBeenCalledOnce();
  host.unmount();
  expect(chart.dispose).toHaveBeenCalledOnce();
});

it('tells that the charts could not be fetched, and fetches them again for the next one', async () => {
  vi.resetModules();
  vi.doMock('./renderer', () => Promise.reject(new Error('offline')));
  const { default: Host } = await import('./ChartHost.vue');
  const left = render(Host);
  left.unmount();
  const failed = render(Host);
  await waitFor(() => expect(failed.emitted('error')).toHaveLength(1));
  expect(left.emitted('error')).toBeUndefined();

  vi.doMock('./renderer', () => ({ createChart }));
  const charts = await import('./loadCharts');
  await expect(charts.loadCharts()).resolves.toMatchObject({ createChart });
  // Later test files draw with the library itself.
  vi.doUnmock('./renderer');
  vi.resetModules();
});
