import { watch, type Ref } from 'vue';

/**
 * Keeps a <textarea> as high as its text, between the `min-height` and `max-height` of its style. Safari lacks the
 * CSS property `field-sizing`, which would do the same.
 */
export function useGrowingField(
  field: Readonly<Ref<HTMLElement | null>> | (() => HTMLElement | null),
  text: () => string,
): void {
  watch([field, text], ([box]) => box && fitToText(box), { flush: 'post' });
}

function fitToText(box: HTMLElement): void {
  const frame = box.parentElement;
  if (!frame) return;
  // The parent keeps its height meanwhile, or the page would scroll while the field is measured.
  frame.style.minHeight = `${frame.offsetHeight}px`;
  box.style.height = '';
  // A field on a covered page is outside the document and measures 0.
  if (box.scrollHeight > 0) box.style.height = `${box.scrollHeight}px`;
  frame.style.minHeight = '';
}
