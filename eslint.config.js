// The borders between the layers are held here: an import may only go from a layer to those named after it.
import { defineConfig } from 'eslint/config';
import prettier from 'eslint-config-prettier';
import vue from 'eslint-plugin-vue';
import ts from 'typescript-eslint';
import look from './scripts/lookRules.mjs';
import { browserBorder, newerGlobals } from './eslint.browsers.js';

const layers = [
  'main',
  'app',
  'routes',
  'pages',
  'features',
  'questions',
  'components',
  'shell',
  'api',
  'platform',
  'utils',
];

function forbidden(layer) {
  const above = layers.slice(0, layers.indexOf(layer)).join('|');
  const patterns = [
    { regex: '^@server/|^@tests/', message: 'The app imports neither the service nor the test helpers.' },
  ];
  if (above) {
    patterns.push({
      regex: `^(@|\\.\\.?(/\\.\\.)*)/(${above})(/|$)`,
      message: `${layer} may import only from the layers below it.`,
    });
  }
  if (layer === 'pages') {
    patterns.push({
      regex: '^@/pages/|^(\\.\\./)+(?!parts/)[^/.]+/',
      message: "A page imports from its own folder and those above it, never another page's.",
    });
  }
  if (layer !== 'components') {
    patterns.push({ regex: '^vant(/|$)', message: 'vant is wrapped in components/wheels.' });
  }
  return patterns;
}

function border(layer) {
  const patterns = forbidden(layer);
  return {
    files: [`src/${layer}.ts`, `src/${layer}/**/*.{ts,vue}`],
    ignores: ['**/*.test.ts'],
    rules: { 'no-restricted-imports': ['error', { patterns }] },
  };
}

/** The rooms of the question kit: each imports only from the rows before its own. */
const rooms = [['bank'], ['answers'], ['session'], ['screen'], ['papers', 'books', 'reexamine']];

function roomBorder(room) {
  const row = rooms.findIndex((names) => names.includes(room));
  const closed = rooms
    .slice(row)
    .flat()
    .filter((name) => name !== room);
  const laterRooms = {
    regex: `^(@/questions/|(\\.\\./)+)(${closed.join('|')})/`,
    message: `questions/${room} may import only from the rooms before it.`,
  };
  return {
    files: [`src/questions/${room}/**/*.{ts,vue}`],
    ignores: ['**/*.test.ts'],
    rules: { 'no-restricted-imports': ['error', { patterns: [...forbidden('questions'), laterRooms] }] },
  };
}

/** Samples are only the first records of a new database, so all that may be imported are the functions that make them. */
const samplesBorder = {
  files: ['server/**/*.ts'],
  ignores: ['server/samples/**', '**/*.test.ts'],
  rules: {
    'no-restricted-imports': [
      'error',
      {
        patterns: [
          {
            regex: '/samples/',
            allowImportNamePattern: '^sample[A-Z]',
            message: 'What a handler needs lies beside it or in server/catalogue/.',
          },
        ],
      },
    ],
  },
};

const browserOnlyInPlatform = ['window', 'localStorage', 'sessionStorage', 'navigator', 'fetch'].map(
  (name) => ({
    name,
    message: 'Pages ask platform/ for what the phone offers.',
  }),
);

export default defineConfig(
  { ignores: ['dist/', 'node_modules/', 'data/', '.cache/', 'public/'] },
  ts.configs.strictTypeChecked,
  vue.configs['flat/recommended'],
  {
    languageOptions: {
      parserOptions: {
        parser: ts.parser,
        projectService: true,
        extraFileExtensions: ['.vue'],
      },
    },
    rules: {
      '@typescript-eslint/consistent-type-assertions': [
        'error',
        { assertionStyle: 'as', objectLiteralTypeAssertions: 'never' },
      ],
      '@typescript-eslint/no-confusing-void-expression': 'off',
      '@typescript-eslint/restrict-template-expressions': [
        'error',
        { allowNumber: true, allowBoolean: true },
      ],
      // `const { left, out, ...rest }` is how a record is copied without some members.
      '@typescript-eslint/no-unused-vars': ['error', { ignoreRestSiblings: true }],
      // Vue types a boolean property as always given, though its default is what absence means.
      '@typescript-eslint/no-useless-default-assignment': 'off',
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: { attributes: false } }],
      'vue/multi-word-component-names': 'off',
      'vue/no-v-html': 'error',
      'vue/block-lang': ['error', { script: { lang: 'ts' } }],
      'vue/define-macros-order': 'error',
      'vue/require-default-prop': 'off',
      'vue/no-undef-components': ['error', { ignorePatterns: [] }],
    },
  },
  browserBorder,
  {
    files: ['src/{pages,features,questions,components}/**/*.{ts,vue}'],
    ignores: ['**/*.test.ts'],
    rules: { 'no-restricted-globals': ['error', ...browserOnlyInPlatform, ...newerGlobals] },
  },
  { plugins: { look } },
  { files: ['src/{pages,features,questions,components}/**/*.vue'], rules: { 'look/styles': 'error' } },
  { files: ['src/pages/**/*.{ts,vue}'], ignores: ['**/*.test.ts'], rules: { 'look/scripts': 'error' } },
  ...layers.map(border),
  ...rooms.flat().map(roomBorder),
  samplesBorder,
  // Its --fix would silently take the type parameter from a generic component.
  { files: ['**/*.vue'], rules: { '@typescript-eslint/no-unnecessary-type-arguments': 'off' } },
  { files: ['**/*.test.ts'], rules: { 'vue/one-component-per-file': 'off' } },
  { files: ['**/*.{js,mjs}'], extends: [ts.configs.disableTypeChecked] },
  prettier,
);
