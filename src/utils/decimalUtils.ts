// Exact arithmetic for money and percentages: 0.1 + 0.2 is 0.3. An operand that is no number, an empty text too, throws.
import Big from 'big.js';

type Operand = number | string;

export const addPrecision = (a: Operand, b: Operand): number => Number(new Big(a).plus(b));

export const subPrecision = (a: Operand, b: Operand): number => Number(new Big(a).minus(b));

export const mulPrecision = (a: Operand, b: Operand): number => Number(new Big(a).times(b));

/** A division by 0 gives 0. */
export const divPrecision = (a: Operand, b: Operand): number => {
  const divisor = new Big(b);
  return divisor.eq(0) ? 0 : Number(new Big(a).div(divisor));
};
