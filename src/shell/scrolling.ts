// Restores a page's scroll positions, and reports when it is scrolled to the bottom.
import { onActivated, onMounted, type Ref } from 'vue';
import { runHooks, type Page } from './page';

/** A detached element loses its scroll position, so every position is saved before the page is covered. */
export function keepScrollPositions(
  page: Page,
  frame: Ref<HTMLElement | null>,
  body: Ref<HTMLElement | null>,
): void {
  const positions = new Map<Element, { left: number; top: number }>();

  const note = (element: Element) => {
    positions.set(element, { left: element.scrollLeft, top: element.scrollTop });
  };

  page.hooks.add({ hide: [() => [...positions.keys()].forEach(note)] });

  // Scroll events do not bubble, but they are captured on their way down.
  onMounted(() => {
    page.scroller = body.value;
    frame.value?.addEventListener(
      'scroll',
      ({ target }) => {
        if (page.visible && target instanceof Element) note(target);
      },
      { capture: true, passive: true },
    );
  });

  onActivated(() => {
    for (const [element, { left, top }] of positions) {
      if (!frame.value?.contains(element)) positions.delete(element);
      else if (element.scrollTop !== top || element.scrollLeft !== left) {
        element.scrollTo({ left, top, behavior: 'instant' });
      }
    }
  });
}

/** Fires `onReachBottom` once each time the bottom comes near, and again after the page has grown. */
export function reachBottomTeller(page: Page): (event: Event) => void {
  const distance = page.declared.reachBottom ?? 50;
  let toldAt = 0;
  return ({ currentTarget }) => {
    if (!(currentTarget instanceof HTMLElement)) return;
    const { scrollHeight, scrollTop, clientHeight } = currentTarget;
    const near = scrollHeight - scrollTop - clientHeight <= distance;
    if (near && toldAt !== scrollHeight) runHooks(page, 'reachBottom');
    toldAt = near ? scrollHeight : 0;
  };
}
