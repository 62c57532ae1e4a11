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
const soon = setImmediate;
Object.assign(globalThis, {
  Blob,
  File,
  FormData: form.constructor,
  ResizeObserver: RestingObserver,
  IntersectionObserver: RestingObserver,
  matchMedia: (media: string) =>
    Object.assign(new EventTarget(), { media, matches: false, addListener() {}, removeListener() {} }),
  scrollTo() {},
  // jsdom's own frames stand still for good once a test has left some to a faked clock.
  requestAnimationFrame: (draw: FrameRequestCallback) => soon(() => draw(performance.now())),
  cancelAnimationFrame: clearImmediate,
});

// Whatever a test leaves running would go off in the middle of a later one.
const timers = new Set<NodeJS.Timeout>();
for (const name of ['setTimeout', 'setInterval'] as const) {
  const start = globalThis[name];
  const startAndNote = (act: () => void, ms?: number) => {
    const timer = start(act, ms);
    timers.add(timer);
    return timer;
  };
  Object.assign(globalThis, { [name]: startAndNote });
}

export function endTimers(): void {
  timers.forEach(clearTimeout);
  timers.clear();
}

// jsdom fails on the style of a formula's parts, which every look-up of a button by its name asks for.
const page = document.defaultView;
const styleOf = page?.getComputedStyle.bind(page);
Object.assign(page ?? {}, {
  getComputedStyle: (element: Element) => styleOf?.('style' in element ? element : document.documentElement),
});
Object.assign(document, {
  fonts: Object.assign(new EventTarget(), { load: () => Promise.resolve([]) }),
});
// It plays nothing; a test says what the film does: fireEvent.timeUpdate(video).
Object.assign(HTMLMediaElement.prototype, { load() {}, pause() {}, play: () => Promise.resolve() });
// It draws nothing, and reports every attempt. Every canvas is exported as the same small PNG.
const smallPng =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAABgAAAAYCAMAAADXqc3KAAAACVBMVEX//fXc4uxGTlxLdckjAAAATklEQVR42mNgoANgxAHw62JiYgIRYASGSFIgxMSEKkhdy8F2QKxmArsEYTWMQncVFX0O8x8WnzNB3EOE58mznAFqOgO6JdBwYIKFDV5DAPAaAO+NEIBXAAAAAElFTkSuQmCC';
Object.assign(HTMLCanvasElement.prototype, { getContext: () => null, toDataURL: () => smallPng });
// The editor asks where the cursor is drawn in order to scroll to it.
Object.assign(Range.prototype, { getClientRects: () => [], getBoundingClientRect: () => new DOMRect() });
Object.assign(Element.prototype, {
  scrollIntoView() {},
  scrollTo(this: Element, options: number | ScrollToOptions = 0, top = 0) {
    this.scrollTop = typeof options === 'number' ? top : (options.top ?? this.scrollTop);
  },
});
