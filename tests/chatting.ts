// Helpers for the tests of the live chats.
import { fireEvent } from '@testing-library/dom';
import { onTestFinished, vi } from 'vitest';
import * as sockets from '@/platform/sockets';
import type { App } from './openApp';

const roots = { chat: '/system/websocket', tutor: '/exam/api/noToken/queWebsocket' };

/** Connects another sample account. The returned function sends its texts, and waits until the app has drawn them. */
export function otherPhone(app: App, phone: string, kind: keyof typeof roots) {
  const { token, user } = app.service.signIn(phone);
  const line = app.service.connect(`${roots[kind]}/${user.userOpenid}`, token, { send() {}, close() {} });
  let createTimer = Date.now();
  return async (sessionIds: string, ...texts: string[]) => {
    for (const content of texts)
      line?.hear(JSON.stringify({ sessionIds, type: 1, content, createTimer: ++createTimer }));
    await app.settle();
  };
}

/** Lets an AI never hear of the questions that contain "沉默", while its line stays alive. */
export function silenceSomeQuestions(): void {
  const { openSocket } = sockets;
  const spy = vi.spyOn(sockets, 'openSocket').mockImplementation((request) => {
    const socket = openSocket(request);
    return { ...socket, send: (frame) => frame.includes('沉默') || socket.send(frame) };
  });
  onTestFinished(() => spy.mockRestore());
}

/** The texts of the chat's messages, oldest first. */
export const bubbles = ({ screen }: App): string[] =>
  Array.from(screen.getByRole('log').querySelectorAll('article'), ({ textContent }) => textContent.trim());

export async function write(app: App, text: string): Promise<void> {
  await app.type(/^(请输入要发送的消息|发消息…)$/, text);
  await app.tap('发送');
}

export async function longPress(app: App, element: HTMLElement): Promise<void> {
  fireEvent.pointerDown(element);
  await app.pass(500);
  fireEvent.pointerUp(element);
}

export const numbered = (count: number): string[] =>
  Array.from({ length: count }, (_, place) => `第${place + 1}条`);
