// The look of charts. They are given their colours and sizes as values, so the tokens of the style sheet can't serve.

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

/** In px: nothing in a chart is written smaller. */
export const chartTextSize = 12;
