/*
 * Mounts the title bar, the bottom sheet and the loading state one at a time, and checks the
 * events they emit and what they leave in the page. Props are changed by rerendering, as a parent
 * would do it. The sheet's tests replace the timeouts with fake ones and move the time on by hand,
 * so that they can stop in the middle of its closing.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/vue';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import Lpopup from './sheets/Lpopup.vue';
import QrvLoading from './states/QrvLoading.vue';
import QrvNavbar from './layout/QrvNavbar.vue';

afterEach(cleanup);

describe('the title bar', () => {
  afterEach(() => {
    // The property sits on the root element, which `cleanup` does not touch. Left there, it would
    // add 24 px to the bar in later tests.
    document.documentElement.style.removeProperty('--safe-top');
  });

  it('tells its height once, with the status bar of the phone', async () => {
    expect(render(QrvNavbar).emitted('layout')).toEqual([[48]]);

    document.documentElement.style.setProperty('--safe-top', '24px');
    const bar = render(QrvNavbar, { props: { title: '练习记录' } });
    await bar.rerender({ title: '考试记录' });
    // 48 px for the bar and 24 px for the status bar make 72. The single entry shows that a new
    // title does not tell the height again.
    expect(bar.emitted('layout')).toEqual([[72]]);
  });

  it('passes on taps by the name of the action, but none of a disabled one', async () => {
    const actions = [
      { name: 'card', icon: '/card.svg', label: '答题卡' },
      { name: 'collect', icon: '/heart.svg', label: '收藏', disabled: true },
    ];
    const bar = render(QrvNavbar, { props: { actions } });
    for (const name of ['收藏', '答题卡', '返回'])
      await fireEvent.click(screen.getByRole('button', { name }));
    expect(bar.emitted('action')).toEqual([['card']]);
    expect(bar.emitted('back')).toHaveLength(1);
  });
});

describe('the bottom sheet', () => {
  // Other timing functions stay real, and Vue's updates run on promises, so `nextTick` still
  // works.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
  afterEach(() => void vi.useRealTimers());

  // Finds the sheet even while it is hidden, whereas `shown` uses the default query, which skips
  // hidden elements.
  const sheet = () => screen.getByRole('dialog', { hidden: true });
  const shown = () => screen.queryByRole('dialog') !== null;
  const pass = async (ms: number) => {
    vi.advanceTimersByTime(ms);
    await nextTick();
  };

  it('clears the flag of the page before it names the action', async () => {
    const order: unknown[] = [];
    render(Lpopup, {
      props: {
        open: true,
        'onUpdate:open': (open: boolean) => order.push(open),
        onCancel: () => order.push('cancel'),
        onConfirm: () => order.push('confirm'),
      },
    });
    await fireEvent.click(screen.getByText('关闭'));
    await fireEvent.click(screen.getByText('完成'));
    // The test never changes the prop `open`, so the sheet stays and the second button can be
    // tapped as well.
    expect(order).toEqual([false, 'cancel', false, 'confirm']);
  });

  it('stays when it is opened again while it is closing', async () => {
    const popup = render(Lpopup, { props: { open: false } });
    expect(shown()).toBe(false);
    await popup.rerender({ open: true });
    await pass(100);
    expect(shown()).toBe(true);
    expect(sheet().style.transform).toBe('');

    // Closing is broken off after 150 ms. The 300 ms that follow would let a leftover closing
    // timer fire and hide the reopened sheet.
    await popup.rerender({ open: false });
    await pass(150);
    await popup.rerender({ open: true });
    await pass(300);
    expect(shown()).toBe(true);
    expect(sheet().style.transform).toBe('');

    await popup.rerender({ open: false });
    await pass(200);
    expect(shown()).toBe(false);
  });

  it.each([
    ['40vh', '40%'],
    ['20', '20px'],
    [300, '300px'],
  ])('takes the height %s as %s', (height, drawn) => {
    render(Lpopup, { props: { open: true, height } });
    expect(sheet().style.height).toBe(drawn);
  });
});

it('the mascot makes way for a ring while its picture is missing', async () => {
  const loading = render(QrvLoading, { props: { visible: true, image: '/lost.png' } });
  const picture = () => loading.container.querySelector('img');
  await fireEvent.error(picture() ?? loading.container);
  expect(picture()).toBeNull();
  // A failure counts for one address only, so a new `image` gets its own attempt.
  await loading.rerender({ image: '/found.png' });
  expect(picture()?.getAttribute('src')).toBe('/found.png');
});
