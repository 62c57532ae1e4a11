/** A length for styles set in templates: 750 units span the window, as in style sheets. */
export const rpx = (units: number): string => `${units / 7.5}vw`;
