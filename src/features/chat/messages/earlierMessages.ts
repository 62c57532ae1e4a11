// The stored messages of a chat. Page 1 holds the newest, and earlier pages come when the reader reaches the top.
import type { PagedList } from '@/api/pages';
import { showLoading, toast } from '@/platform/dialogs';

export const oldestFirst = <Message extends { id: number }>(messages: Message[]): Message[] =>
  messages.toSorted((a, b) => a.id - b.id);

/** Whether a request for earlier messages could bring any. */
export function hasEarlier<Message>({ state: { value: state } }: PagedList<Message>): boolean {
  return state.phase === 'partial' || ('anew' in state && !state.anew);
}

export async function loadEarlier<Message>(list: PagedList<Message>): Promise<void> {
  const { phase } = list.state.value;
  if (phase === 'loading') return;
  if (phase === 'complete') return void toast('没有更多消息了');
  const hideLoading = showLoading('刷新中...');
  await (phase === 'failed' ? list.retry() : list.more());
  hideLoading();
  if (list.state.value.phase === 'failed') void toast('消息加载失败，请重试');
}

/** Shows a verdict that the service has stored. */
export function keepVerdict<Message extends { id: number }>(
  list: PagedList<Message>,
  id: number,
  ifRight: number,
): void {
  list.items.value = list.items.value.map((message) =>
    message.id === id ? { ...message, ifRight } : message,
  );
}
