/*
 * Runs ESLint with the two look rules over small Vue pages held in strings, and compares the ids
 * of the reported messages with the expected ones. Both lists are sorted first, so a case fixes
 * which complaints arise and how often, but not their order.
 */
import { Linter } from 'eslint';
import vue from 'eslint-plugin-vue';
import { expect, it } from 'vitest';
import look from '../scripts/lookRules.mjs';

/**
 * The name has to end in .vue, as the base config applies its parser by file name.
 */
const complaints = (page: string) =>
  new Linter()
    .verify(
      page,
      [
        ...vue.configs['flat/base'],
        { plugins: { look }, rules: { 'look/styles': 'error', 'look/scripts': 'error' } },
      ],
      'page.vue',
    )
    .map(({ messageId }) => messageId);

const styled = (css: string) => `<style scoped>\n${css}\n</style>`;

// The third case yields three different ids from one rule. The last two must stay silent: a colour
// in a comment, #face as a selector and #123 in text are no colours.
it.each([
  [styled('a { border: 1px solid #DFE1E5; }'), ['colour']],
  [
    styled('a:hover { box-shadow:\n0 0 var(--gap-s),\n0 0 rgb(0 0 0 / 5%); color: white }'),
    ['colour', 'colour'],
  ],
  [
    styled('a { font: 600 20rpx / 1 var(--font); border-top-left-radius: 4px; z-index: 30; }'),
    ['size', 'corner', 'layer'],
  ],
  [
    `<template><a style="font-size: 10px" fill="#fff" :style="{ color: '#000' }" /></template>`,
    ['size', 'colour', 'colour'],
  ],
  [`<script>const label = { color: '#5f6570', fontSize: 11 };</script>`, ['colour', 'size']],
  [
    styled(
      '/* was: #fff; */ #face { white-space: pre; color: var(--pastel-blue); border-radius: 50%; z-index: 1; }',
    ),
    [],
  ],
  ['<template><List><template #feed>第 #123 题</template></List></template>', []],
])('finds what is written out in %s', (page, expected) => {
  expect(complaints(page).sort()).toEqual(expected.sort());
});
