// What jsdom lacks. All test files of a worker share one window, so this runs once for them.
import { Blob, File } from 'node:buffer';

/** Watches nothing: jsdom lays nothing out, so no size and no place ever changes. */
class RestingObserver {
  observe() {}
  unobserve() {}
  disconnect() {}
  takeRecords() {
    return [];
  }
}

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
  getComputedStyle: (element: Element) => styleOf?.('style' in element ? element : document.documentElement),
});
Object.assign(document, {
  fonts: Object.assign(new EventTarget(), { load: () => Promise.resolve([]) }),
});
// It draws nothing, and reports every attempt.
Object.assign(HTMLCanvasElement.prototype, { getContext: () => null });
Object.assign(Element.prototype, {
  scrollIntoView() {},
  scrollTo(this: Element, options: number | ScrollToOptions = 0, top = 0) {
    this.scrollTop = typeof options === 'number' ? top : (options.top ?? this.scrollTop);
  },
});
