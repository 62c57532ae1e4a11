// Handles push messages. Their content and this phone's push id are private, so neither is logged.
import { refreshClientid } from '@/api/clientid';
import { record } from '@/api/read';
import { systemInfo } from '@/platform/device';
import {
  clearNotifications,
  createNotification,
  onPushClick,
  onPushReceive,
  setAutoNotification,
  setBadge,
  type PushMessage,
} from '@/platform/push';
import { switchTab } from '@/shell';

export const pushClient = {
  async getClient(): Promise<void> {
    try {
      await refreshClientid();
      console.info('已获取推送客户端信息');
    } catch (error) {
      console.info('获取推送客户端信息失败', error);
    }
  },

  init(): void {
    setAutoNotification(true);
    onPushClick(openTapped);
    onPushReceive((message) => void showReceived(message));
  },
};

/** An exam reminder only brings the app to the front; anything else is read in the message centre. */
function openTapped({ title, payload }: PushMessage): void {
  clearNotifications();
  setBadge(0);
  const titles = [title, record(readPayload(payload)).title];
  if (!titles.includes('考试提醒')) {
    setTimeout(() => void switchTab('/pages/messageList/messageList'), 800);
  }
}

/** While the app runs, the phone leaves it to the app to show a message. */
async function showReceived({ type, title, content, payload }: PushMessage): Promise<void> {
  const ios = systemInfo().platform === 'ios';
  if (ios && type !== 'receive') return;
  console.info('收到推送消息');
  const carried = ios ? JSON.stringify(payload) : record(payload).content;
  try {
    await createNotification({ title, content, payload: carried });
  } catch (error) {
    console.info('推送消息未能显示', error);
  }
}

/** Senders give the payload as a record or as JSON text. Returns undefined for a text that cannot be parsed. */
export function readPayload(payload: unknown): unknown {
  if (typeof payload !== 'string') return payload;
  try {
    return parseLevels(payload);
  } catch {
    return undefined;
  }
}

/** JSON text may hold JSON text, to any depth. A level that does not parse is tried once more without its quotes. */
function parseLevels(level: string): unknown {
  try {
    const parsed: unknown = JSON.parse(level);
    return typeof parsed === 'string' ? parseLevels(parsed) : parsed;
  } catch {
    return JSON.parse(unwrap(level));
  }
}

const unwrap = (quoted: string): string =>
  quoted.replace(/^"/, '').replace(/"$/, '').replaceAll('\\"', '"').replaceAll('\\\\', '\\');
