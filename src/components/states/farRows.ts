// Tells which rows of a list are far from the screen. Safari 16 lacks `content-visibility`, which would skip them.

/** Gets the row's height when the row is far from the screen, and undefined when it comes near again. */
type Listener = (height: number | undefined) => void;

export interface FarRows {
  /** Returns the function that stops watching the row. */
  watch: (row: Element, listener: Listener) => () => void;
}

function scrollerOf({ parentElement: parent }: Element): Element | null {
  return !parent || /auto|scroll/.test(getComputedStyle(parent).overflowY) ? parent : scrollerOf(parent);
}

export function farRowsOf(list: Element): FarRows {
  const listeners = new Map<Element, Listener>();
  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting, boundingClientRect } of entries) {
        // The rows of a covered page are outside the document and have no height. They stay as they are.
        const { height } = boundingClientRect;
        if (height > 0) listeners.get(target)?.(isIntersecting ? undefined : height);
      }
    },
    // The margin only counts around the element that scrolls.
    { root: scrollerOf(list), rootMargin: '150% 0px' },
  );
  return {
    watch(row, listener) {
      listeners.set(row, listener);
      observer.observe(row);
      return () => {
        observer.unobserve(row);
        listeners.delete(row);
      };
    },
  };
}
