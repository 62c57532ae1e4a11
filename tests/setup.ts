// What jsdom lacks, and what every test is held to.
import 'fake-indexeddb/auto';
import { Blob, File } from 'node:buffer';
import { format } from 'node:util';
import { beforeEach, onTestFinished } from 'vitest';

/** Watches nothing: jsdom lays nothing out, so no size and no place ever changes. */
class RestingObserver {
  observe() {}
  unobserve() {}
  disconnect() {}
  takeRecords() {
    return [];
  }
}

// The service's own tests run without a window.
if ('window' in globalThis) {
  // Requests are Node's own and can't read the files and forms of jsdom.
  const form = await new Response(new URLSearchParams()).formData();
  Object.assign(globalThis, {
    Blob,
    File,
    FormData: form.constructor,
    ResizeObserver: RestingObserver,
    IntersectionObserver: RestingObserver,
    matchMedia: (media: string) =>
      Object.assign(new EventTarget(), { media, matches: false, addListener() {}, removeListener() {} }),
    scrollTo() {},
  });
  // jsdom fails on the style of a formula's parts, which every look-up of a button by its name asks for.
  const page = document.defaultView;
  const styleOf = page?.getComputedStyle.bind(page);
  Object.assign(page ?? {}, {
    getComputedStyle: (element: Element) =>
      styleOf?.('style' in element ? element : document.documentElement),
  });
  Object.assign(document, {
    fonts: Object.assign(new EventTarget(), { load: () => Promise.resolve([]) }),
  });
  Object.assign(Element.prototype, {
    scrollIntoView() {},
    scrollTo(this: Element, options: number | ScrollToOptions = 0, top = 0) {
      this.scrollTop = typeof options === 'number' ? top : (options.top ?? this.scrollTop);
    },
  });
}

// The shell logs a handler that failed and keeps the page; Vue only warns. A test fails on both, unless it expects
// them and says so: vi.spyOn(console, 'error').mockImplementation(() => {}).
beforeEach(() => {
  const { error, warn } = console;
  const unexpected: string[] = [];
  console.error = (...said: unknown[]) => {
    unexpected.push(format(...said));
    error(...said);
  };
  console.warn = (...said: unknown[]) => {
    if (String(said[0]).startsWith('[Vue warn]')) unexpected.push(format(...said));
    warn(...said);
  };
  // Registered first, so it runs last: what goes wrong while a page ends counts as well.
  onTestFinished(() => {
    Object.assign(console, { error, warn });
    if (unexpected[0]) throw new Error(`The console reported: ${unexpected[0]}`);
  });
});
