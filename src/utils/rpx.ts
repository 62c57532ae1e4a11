/** A length for a style set in a template: 750 of these units span the window. Style sheets write `rpx` themselves. */
export const rpx = (units: number) => `${units / 7.5}vw`;
