// How the wishes are spread over the rows of the wall.
import type { Wish } from '@/features/wishes/wish';

const rowCount = 2;

export const initRows = (wishes: Wish[]): Wish[][] =>
  Array.from({ length: rowCount }, (_, row) => wishes.filter((_, index) => index % rowCount === row));

/** Puts the wish at the front of the first row that has the fewest. A wish that is on the wall already is not doubled. */
export function withWish(rows: Wish[][], wish: Wish): Wish[][] {
  const isThere = rows
    .flat()
    .some(({ nickName, content }) => nickName === wish.nickName && content === wish.content);
  if (isThere) return rows;
  const fewest = Math.min(...rows.map(({ length }) => length));
  const chosen = rows.find(({ length }) => length === fewest);
  return rows.map((row) => (row === chosen ? [wish, ...row] : row));
}
