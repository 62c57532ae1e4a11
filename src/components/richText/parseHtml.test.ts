/*
 * Feeds HTML strings to the parser and compares the nodes, written in a short notation, with the
 * expected ones. The three tables cover what must be removed, what must survive as text although
 * it resembles markup, and which formatting is kept or converted. Each case passes through the
 * escaping of loose brackets, the browser's parser and the allow-lists together, so a change to
 * one of these can alter results in several tables.
 */
import { describe, expect, it } from 'vitest';
import { isText, type RichNode } from './nodes';
import { parseHtml } from './parseHtml';

/** The nodes in short: p[style=…](text, b(text)). */
function short(nodes: readonly RichNode[]): string {
  // The blank between siblings makes node borders visible: "甲乙" is one merged text node, while two
  // would read "甲 乙".
  return nodes
    .map((node) => {
      if (isText(node)) return node.text;
      // Attributes appear in the order of the parser's allow-list, not of the HTML, with the style
      // last.
      const attrs = Object.entries(node.attrs).map(([name, value]) => `[${name}=${value}]`);
      return `${node.name}${attrs.join('')}(${short(node.children)})`;
    })
    .join(' ');
}

const read = (html: string) => short(parseHtml(html));

describe('a text from outside', () => {
  // An `<a>` becomes a span, for which no attributes are listed, so its address is dropped
  // whatever its scheme or encoding. Elements such as `<svg>` vanish with their content, whereas a
  // `<form>` loses only its own tag.
  it.each([
    ['<script>steal()</script>好', '好'],
    ['<img src="x.png" onerror="steal()">', 'img[src=http://localhost:3000/x.png]()'],
    ['<p onclick="steal()" class="modal" id="app">好</p>', 'p(好)'],
    ['<a href="javascript:steal()">看</a>', 'span(看)'],
    ['<a href="java&#10;script:steal()">看</a>', 'span(看)'],
    ['<a href="data:text/html,<script>steal()</script>">看</a>', 'span(看)'],
    ['<img src="data:image/svg+xml,<svg onload=steal()>">', 'img()'],
    ['<svg onload="steal()"><desc>画</desc><a href="javascript:steal()">看</a></svg>好', '好'],
    [
      '<math><mtext><table><mglyph><style><img src=x onerror=steal()></style></table></mtext></math>好',
      'table() <mglyph></mtext>好',
    ],
    [
      '<iframe src="https://example.com"></iframe><object data="x"></object><form action="x"><input>好</form>',
      '好',
    ],
    ['<template><img src="x"></template><style>*{display:none}</style><title>x</title>好', '好'],
    ['<base href="https://example.com/"><meta http-equiv="refresh" content="0">好', '好'],
    [
      '<div style="position:fixed;inset:0;z-index:9;width:100vw;background:url(//example.com/x)">好</div>',
      'div(好)',
    ],
    ['<p style="margin-top:-999px;font-size:900px;text-indent:-99em;line-height:99">好</p>', 'p(好)'],
    [
      '<p style="color:red;background:expression(steal());transform:scale(99)">好</p>',
      'p[style=color:red](好)',
    ],
  ])('can do no harm: %s', (html, nodes) => {
    expect(read(html)).toBe(nodes);
  });

  // In "a<b and c>d" the bracket would open a valid `<b>`, but a one-letter name followed by words
  // without "=" counts as text. In "$0<p<1$" another "<" comes before any ">", so the first is
  // escaped. Entities are decoded once: "&amp;lt;" ends as "&lt;".
  it.each([
    ['若a<b，则a<c', '若a<b，则a<c'],
    ['若a<b且c>d', '若a<b且c>d'],
    ['x<y and z>w', 'x<y and z>w'],
    ['a<b and c>d', 'a<b and c>d'],
    ['<p>$0<p<1$，5<6</p>', 'p($0<p<1$，5<6)'],
    ['a<!--b', 'a<!--b'],
    ['a&lt;b&amp;c &amp;lt;', 'a<b&c &lt;'],
    ['<p>一<b>二', 'p(一 b(二))'],
    ['一</p></div>二<unknown>三', '一 p() 二<unknown>三'],
    ['甲<!-- 批注 -->乙<o:p></o:p>', '甲乙'],
  ])('keeps what was meant as text: %s', (html, nodes) => {
    expect(read(html)).toBe(nodes);
  });

  // The width "90%" is dropped because only one to four digits pass, while the height "20" stays.
  // The app's own origin keeps its "http:", as it is compared before the upgrade to HTTPS that the
  // last case shows. The parser itself adds the `tbody` and discards a `<td>` outside a table.
  it.each([
    [
      '<font color="#e60000">红</font><center>中</center>',
      'span[style=color:#e60000](红) div[style=text-align:center](中)',
    ],
    [
      '<p align="right" style="FONT-WEIGHT: Bold !important; text-indent: 2em">右</p>',
      'p[style=text-align:right;font-weight:bold;text-indent:2em](右)',
    ],
    ['<td>没有表格</td>', '没有表格'],
    ['<table><tr><td colspan="2" width="90">x</td></tr></table>', 'table(tbody(tr(td[colspan=2](x))))'],
    ['<a href="https://example.com/a?b=1&amp;c=2">看</a>', 'span(看)'],
    [
      '<img src="/static/a.png" alt="a<b" width="90%" height="20">',
      'img[src=http://localhost:3000/static/a.png][alt=a<b][height=20]()',
    ],
    [
      '<img src="/a.png" style="width:600px;height:300px">',
      'img[src=http://localhost:3000/a.png][style=width:600px]()',
    ],
    ['<img src="http://example.com/a.png">', 'img[src=https://example.com/a.png]()'],
  ])('keeps its look where that is safe: %s', (html, nodes) => {
    expect(read(html)).toBe(nodes);
  });
});
