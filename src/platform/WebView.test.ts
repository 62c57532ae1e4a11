/*
 * Renders the web view alone and checks which address its frame gets, whether the frame may use
 * its origin's storage, and whose messages it passes on.
 */
import { cleanup, render, screen } from '@testing-library/vue';
import { afterEach, expect, it } from 'vitest';
import WebView from './WebView.vue';

// A frame left over from the test before would make the search by title ambiguous.
afterEach(cleanup);

// A foreign page keeps the storage of its own origin, not ours. On our origin the resolved path
// decides: /hybrid/../system becomes /system, and an encoded slash stays in the path, so both lose
// the right.
it.each([
  ['https://study.example/guide?a=1', 'https://study.example/guide?a=1', true],
  ['/static/web/privacy.html', `${location.origin}/static/web/privacy.html`, true],
  ['/hybrid/html/pdf-viewer/?pdf=a', `${location.origin}/hybrid/html/pdf-viewer/?pdf=a`, true],
  ['/hybrid/../system/files/a.html', `${location.origin}/system/files/a.html`, false],
  ['/hybrid/..%2Fsystem/files/a.html', `${location.origin}/hybrid/..%2Fsystem/files/a.html`, false],
])(
  'shows %s, and lets only the built-in pages of our own server reach the storage',
  (url, address, ownStorage) => {
    render(WebView, { props: { url, title: '网页' } });
    const frame = screen.getByTitle<HTMLIFrameElement>('网页');
    expect(frame.src).toBe(address);
    expect(frame.getAttribute('sandbox')?.includes('allow-same-origin')).toBe(ownStorage);
  },
);

it.each(['javascript:alert(1)', 'data:text/html,x', 'http://', ''])('refuses %j in words', (url) => {
  render(WebView, { props: { url, title: '网页' } });
  expect(screen.queryByTitle('网页')).toBeNull();
  expect(screen.getByText('这个网址无法打开')).toBeTruthy();
});

it('hears only its own web page', () => {
  const view = render(WebView, { props: { url: 'https://study.example', title: '网页' } });
  const { contentWindow } = screen.getByTitle<HTMLIFrameElement>('网页');
  window.dispatchEvent(new MessageEvent('message', { data: 'from elsewhere', source: window }));
  // Same window event, but its source is the frame's own window.
  window.dispatchEvent(new MessageEvent('message', { data: 'from the page', source: contentWindow }));
  expect(view.emitted('message')).toEqual([['from the page']]);
});
