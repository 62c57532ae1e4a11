import type { App } from './openApp';

const last = (selector: string) => [...document.querySelectorAll(selector)].at(-1);

/**
 * Describes the result of a tap, for table-driven tests: a toast and a dialog by their text, another app's screen by its
 * title, else the page on top with its arguments, "pages/teach/courseDetails/courseDetails id=101".
 */
export function outcome({ shell }: App): string {
  const dialog = last('.dialog-layer [role="dialog"]');
  const title = dialog?.matches('.dialog-screen') && dialog.getAttribute('aria-label');
  const said = [last('.dialog-toast')?.textContent.trim(), title || dialog?.textContent].filter(Boolean);
  const [top] = shell.stack.value.slice(-1);
  const page = top && [top.route, ...Object.entries(top.query).map((pair) => pair.join('='))].join(' ');
  return said.join(' ') || (page ?? '');
}
