// The colours and sizes of charts. The chart library needs literal values, so it cannot use the CSS tokens.

export const chartColours = {
  text: '#5f6570',
  paleText: '#727B89',
  grid: '#E8ECF2',
  blue: '#187DFF',
  yellow: '#FFBB00',
  orange: '#ff8a3d',
  cyan: '#38DBFF',
  green: '#4CDE0D',
  grey: '#9aa3b2',
} as const;

/** The three bands of a placement test's levels, and the bar of the score that lies over them. */
export const levelColours = {
  low: '#F5B4AE',
  good: '#FADCA9',
  excellent: '#BFE9C3',
  score: '#434778',
} as const;

/** Light fills that only tell neighbouring bars or slices apart. */
export const lightFills = ['#8fb0ee', '#ffd666', '#7cc7a2', '#ffb384'];

/** The smallest text size in a chart, in px. */
export const chartTextSize = 12;
