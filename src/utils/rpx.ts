/**
 * A length for a style that is set in a template. 750 of these units span the window, until it is wider than a large
 * phone held upright: on a phone on its side, text and boxes keep their upright size. Style sheets write `20rpx`, which
 * the build converts with this function.
 */
export const rpx = (units: number): string =>
  `${units < 0 ? 'max' : 'min'}(${decimals(units / 7.5)}vw, ${decimals(units * 0.6)}px)`;

const decimals = (length: number) => Number(length.toFixed(4));
