// jsdom has no layout, so a click reaches its target even under the shield of platform/doubleTap.ts. These helpers
// respect the shield as a browser does.
import { fireEvent } from '@testing-library/vue';

const shield = () => document.querySelector('.q-shield');

export const isShielded = (): boolean => shield() !== null;

/** Taps a control twice. `next` finds what has come under the finger in between. */
export async function doubleTap(control: Element, next: () => Element): Promise<void> {
  // With a faked clock, the shield of an earlier tap is still there.
  shield()?.remove();
  await fireEvent.click(control, { detail: 1 });
  await fireEvent.click(shield() ?? next(), { detail: 2 });
}
