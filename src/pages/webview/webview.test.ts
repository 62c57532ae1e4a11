/*
 * Opens the web page view by address and from a link, checking the frame's address and that the
 * loading indicator goes by itself or with the page.
 */
import { openApp } from '@tests/openApp';
import { expect, it } from 'vitest';
import { push } from '@/shell';

it('shows the address that its caller appended as it was, and hides the indicator after a second', async () => {
  const { screen, pass } = await openApp();
  // The address is appended unencoded. Splitting it at & or decoding %25 would change it.
  await push('/pages/webview/webview?url=https://study.example/guide?a=1&b=50%25#/part');
  expect(screen.getByTitle<HTMLIFrameElement>('网页内容').src).toBe(
    'https://study.example/guide?a=1&b=50%25#/part',
  );
  expect(screen.getByText('加载中')).toBeTruthy();
  await pass(1000);
  expect(screen.queryByText('加载中')).toBeNull();
});

it('takes its indicator along when the student leaves at once', async () => {
  const { screen, tap, userBack } = await openApp({ at: '/pages/login/login' });
  await tap('《隐私政策》');
  expect(screen.getByTitle<HTMLIFrameElement>('网页内容').src).toContain('/static/web/privacy.html');
  await userBack();
  expect(screen.queryByText('加载中')).toBeNull();
});
