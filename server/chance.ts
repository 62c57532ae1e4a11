/** A pseudo-random number from 0 to 1, which is always the same for one seed and turn. */
export function chance(seed: number, turn = 0): number {
  const mixed = Math.imul(seed ^ Math.imul(turn + 1, 0x9e3779b1), 0x85ebca6b);
  const again = Math.imul(mixed ^ (mixed >>> 15), 0xc2b2ae35);
  return ((again ^ (again >>> 13)) >>> 0) / 2 ** 32;
}
