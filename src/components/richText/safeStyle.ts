// The allow-list of styles in outside HTML, with their limits. They suffice to emphasise text and lay out a paragraph,
// but never to hide, cover or move anything else on the screen.

type Test = (value: string) => boolean;

const oneOf =
  (...words: string[]): Test =>
  (value) =>
    words.includes(value);

/** Accepts a length in one of the given units, within that unit's range. */
const within =
  (limits: Record<string, [number, number]>): Test =>
  (value) => {
    const [, figure, unit] = /^(-?(?:\d*\.)?\d+)([a-z%]*)$/.exec(value) ?? [];
    const limit = limits[unit ?? 'none'];
    return limit !== undefined && Number(figure) >= limit[0] && Number(figure) <= limit[1];
  };

const colour: Test = (value) => /^(#[\da-f]{3,8}|[a-z]+|(rgb|hsl)a?\([\d\s.,%/]+\))$/.test(value);
const gap = within({ '': [0, 0], px: [0, 64], pt: [0, 48], em: [0, 4] });

const anywhere: Record<string, Test> = {
  color: colour,
  background: colour,
  'background-color': colour,
  direction: oneOf('ltr', 'rtl'),
  'font-size': within({ px: [12, 40], pt: [9, 30], em: [0.75, 2.5], rem: [0.75, 2.5], '%': [75, 250] }),
  'font-style': oneOf('normal', 'italic', 'oblique'),
  'font-weight': oneOf('normal', 'bold', 'bolder', ...[1, 2, 3, 4, 5, 6, 7, 8, 9].map((step) => `${step}00`)),
  'letter-spacing': within({ px: [0, 32], em: [0, 2] }),
  'line-height': within({ '': [1, 3], em: [1, 3], '%': [100, 300] }),
  'margin-bottom': gap,
  'margin-top': gap,
  'padding-left': gap,
  'text-align': oneOf('left', 'center', 'right', 'justify', 'start', 'end'),
  'text-decoration': oneOf('none', 'underline', 'line-through'),
  'text-decoration-line': oneOf('none', 'underline', 'line-through'),
  'text-indent': gap,
  'vertical-align': (value) =>
    /^[a-z-]+$/.test(value) || within({ px: [-40, 40], em: [-2, 2], ex: [-4, 4] })(value),
};

const size = within({ px: [1, 2000], em: [0.1, 100], ex: [0.1, 200], '%': [1, 100] });
const sized: Record<string, Test> = { ...anywhere, width: size, height: size };
const withSize = new Set(['img', 'td', 'th', 'col']);

/** The declarations of a style attribute that this element may keep. */
export function safeStyle(style: string, element: string): string {
  const tests = withSize.has(element) ? sized : anywhere;
  const safe = style
    .toLowerCase()
    .split(';')
    .map((declaration) => {
      const colon = declaration.indexOf(':');
      const property = declaration.slice(0, colon).trim();
      const value = declaration
        .slice(colon + 1)
        .replace('!important', '')
        .trim();
      return Object.hasOwn(tests, property) && tests[property]?.(value) ? `${property}:${value}` : '';
    })
    .filter(Boolean);
  // A picture that is made narrower keeps its proportions only when its height is free.
  const hasWidth = safe.some((declaration) => declaration.startsWith('width'));
  return safe.filter((declaration) => !hasWidth || !declaration.startsWith('height')).join(';');
}
