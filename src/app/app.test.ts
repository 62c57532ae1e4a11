/*
 * Runs the application object against a simulated phone and a replaced network, and checks its
 * return to the front, the offer of a newer build and the handling of pushed messages. Where
 * requests matter, `answerWith` sets the replies before the hooks of `launchApp` are called. Those
 * hooks start their work without waiting for it, so `pass` or `settle` has to run before the
 * results are read.
 */
import { openApp } from '@tests/openApp';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { useTransport } from '@/platform/http';
import { deviceState } from '@/platform/simulated/device';
import { notify, pushToApp, tapNotification } from '@/platform/simulated/notifications';
import { storage } from '@/platform/storage';
import { globalData } from '@/shell';
import { launchApp } from '.';
import { readPayload } from './pushClient';

// `void` matters here: Vitest runs a function returned from `beforeEach` as cleanup, and a spy is
// a function.
beforeEach(() => void vi.spyOn(console, 'info').mockReturnValue());

/** The addresses asked for from now on; every call gets this body, or no reply at all. */
function answerWith(body: unknown): string[] {
  const asked: string[] = [];
  useTransport(({ url }) => {
    asked.push(new URL(url).pathname);
    return body ? Promise.resolve(Response.json(body)) : Promise.reject(new Error('no network'));
  });
  return asked;
}

/**
 * Picks the network check out of the recorded paths, because each `onShow` also asks for updates.
 */
const probe = '/system/api/noToken/config/getById/13';

describe('coming back to the front', () => {
  it('tries the network only after a cold launch and the home gate are over', async () => {
    const { pass } = await openApp();
    const asked = answerWith({});
    const app = launchApp();
    // With the gate open, only the cold launch holds back the first probe. The next `onShow` is
    // warm, so only the closed gate holds that one back.
    globalData.netGatePassed = true;
    app.onShow();
    globalData.netGatePassed = false;
    app.onShow();
    await pass(0);
    expect(asked).not.toContain(probe);
    globalData.netGatePassed = true;
    app.onShow();
    // This call finds the first check still running and returns, so both together send one probe.
    app.onShow();
    await pass(0);
    expect(asked.filter((path) => path === probe)).toHaveLength(1);
  });

  it('tells once that the network is gone, and tries again when asked to', async () => {
    const { screen, pass, tap } = await openApp();
    const app = launchApp();
    app.onShow();
    globalData.netGatePassed = true;

    const asked = answerWith(undefined);
    app.onShow();
    await pass(800);
    app.onShow();
    await pass(800);
    expect(screen.getAllByText('请检查网络连接后重试')).toHaveLength(1);
    // Two returns with two tries each, 800 ms apart, make 4 probes. The second failure finds the
    // dialog still open and adds none.
    expect(asked.filter((path) => path === probe)).toHaveLength(4);

    const again = answerWith({});
    await tap('重新检测');
    // The retry calls the network check directly, not through `onShow`, so no update request joins
    // the list.
    expect(again).toEqual([probe]);
    expect(screen.queryByText('网络连接异常')).toBeNull();
  });

  it('leads to the settings on iOS, in words where the phone cannot', async () => {
    const { screen, pass, tap } = await openApp({ device: { platform: 'ios', settings: 'failing' } });
    const app = launchApp();
    app.onShow();
    globalData.netGatePassed = true;
    answerWith(undefined);
    app.onShow();
    await pass(800);
    await tap('去设置');
    expect(screen.getByText('请手动前往「设置」开启网络权限')).toBeTruthy();
  });
});

describe('a newer build', () => {
  // An offer needs both a number above the installed 2412 and an issue of 1: 2413 with issue 0
  // opens nothing.
  it.each([
    ['a newer build that is out', { edition_number: '2413', edition_issue: '1' }, 1],
    ['the same build', { edition_number: 2412, edition_issue: 1 }, 0],
    ['a build that is not out', { edition_number: 2413, edition_issue: 0 }, 0],
    ['a build without a number', { edition_number: 'beta', edition_issue: 1 }, 0],
    ['no build', null, 0],
  ])('is offered once for %s', async (_, data, pages) => {
    const { shell, settle } = await openApp();
    answerWith({ code: 200, data });
    const app = launchApp();
    app.onShow();
    await settle();
    // The second return gets the same answer, but finds the update page already on the stack.
    app.onShow();
    await settle();
    expect(shell.stack.value.filter(({ route }) => route === 'pages/appUpdate/appUpdate')).toHaveLength(
      pages,
    );
  });
});

describe('pushed messages', () => {
  it('stores the push id and shows what arrives, with the payload of its platform', async () => {
    const { settle } = await openApp({ device: { platform: 'ios' } });
    launchApp();
    await settle();
    expect(storage.get('clientid')).toBeTruthy();
    pushToApp({ title: '新批改', content: '作文已批改', payload: { id: 7 } });
    // On iOS only messages of type `receive` are shown, so this one leaves no notification.
    pushToApp({ title: '其他', content: '', type: 'click' });
    await settle();
    expect(deviceState().notifications).toEqual([
      { title: '新批改', content: '作文已批改', payload: '{"id":7}' },
    ]);
  });

  it.each([
    ['新批改', undefined, 'pages/messageList/messageList'],
    ['考试提醒', undefined, 'pages/index/index'],
    ['通知', '"{\\"title\\":\\"考试提醒\\"}"', 'pages/index/index'],
    ['通知', '{broken', 'pages/messageList/messageList'],
  ])('tapping %s with payload %s leads to %s', async (title, payload, route) => {
    const { shell, pass } = await openApp();
    launchApp();
    notify({ title, content: '', payload });
    notify({ title: '另一条', content: '' });
    tapNotification(1);
    expect(deviceState()).toMatchObject({ notifications: [], badge: 0 });
    // Only the move to the message centre waits 800 ms; the notifications and the badge are
    // cleared at once.
    await pass(800);
    expect(shell.stack.value.at(-1)?.route).toBe(route);
  });

  it.each([
    ['text in text in text', JSON.stringify(JSON.stringify(JSON.stringify({ id: 1 }))), { id: 1 }],
    ['quotes that were only half escaped', '"{\\"id\\":1}', { id: 1 }],
    ['a broken inner text', JSON.stringify('{"id'), undefined],
    ['an object', { id: 1 }, { id: 1 }],
  ])('reads a payload of %s', (_, payload, expected) => expect(readPayload(payload)).toEqual(expected));
});
