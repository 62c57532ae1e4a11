// What Safari 16.0 or Chromium 111 lacks, though the types offer it. The language's own functions end at the `lib` of
// tsconfig.json, and the build rewrites newer syntax; neither helps with patterns or with what the browser provides.
const message = 'Safari 16.0 or Chromium 111 lacks this. Go round it, or ask first whether it is there.';

/**
 * Matched as bare names, so a test such as 'Notification' in window, where the name is a string,
 * is not reported.
 */
const globals = [
  'BarcodeDetector',
  'CloseWatcher',
  'CompressionStream',
  'DecompressionStream',
  'ImageCapture',
  'Iterator',
  'Notification',
  'OffscreenCanvas',
  'cookieStore',
  'navigation',
  'requestIdleCallback',
  'scheduler',
];

/**
 * Each entry splits at its dot into object and property: 'URL.parse' becomes ['URL', 'parse'].
 * Only that pair is banned, so JSON.parse stays allowed.
 */
const members = [
  'AbortSignal.any',
  'Array.fromAsync',
  'CSS.highlights',
  'CSS.registerProperty',
  'Map.groupBy',
  'Object.groupBy',
  'Promise.try',
  'Promise.withResolvers',
  'ReadableStream.from',
  'Response.json',
  'URL.canParse',
  'URL.parse',
  'navigator.userActivation',
].map((name) => name.split('.'));

/**
 * These are called on elements, documents or file handles under any variable name, so the property
 * is banned whatever the object.
 */
const methods = [
  'checkVisibility',
  'computedStyleMap',
  'createWritable',
  'hidePopover',
  'showPopover',
  'startViewTransition',
  'togglePopover',
];

/**
 * A pattern for the selectors below, kept raw so that its backslashes survive. It finds (?<= and
 * (?<! but not a named group such as (?<year>.
 */
const lookbehind = String.raw`/\(\?<[=!]/`;

/**
 * Patterns can be regex literals, or strings and templates handed to RegExp, and each form needs
 * its own selector.
 */
const syntax = [
  `Literal[regex.pattern=${lookbehind}]`,
  `[callee.name='RegExp'] Literal[value=${lookbehind}]`,
  `[callee.name='RegExp'] TemplateElement[value.raw=${lookbehind}]`,
  'Literal[regex.flags=/v/]',
  "MemberExpression[object.property.name='searchParams'][property.name='size']",
].map((selector) => ({ selector, message }));

/**
 * Exported because a later block that sets no-restricted-globals replaces the earlier list instead
 * of adding to it.
 */
export const newerGlobals = globals.map((name) => ({ name, message }));

export const browserBorder = {
  files: ['src/**/*.{ts,vue}'],
  ignores: ['**/*.test.ts'],
  rules: {
    'no-restricted-globals': ['error', ...newerGlobals],
    'no-restricted-properties': [
      'error',
      ...members.map(([object, property]) => ({ object, property, message })),
      ...methods.map((property) => ({ property, message })),
      {
        property: 'randomUUID',
        message: 'A page served over plain HTTP lacks this. Use randomId from utils.',
      },
    ],
    'no-restricted-syntax': ['error', ...syntax],
    'vue/no-restricted-syntax': ['error', ...syntax],
  },
};
