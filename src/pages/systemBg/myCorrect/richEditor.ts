// Sets up the editing library for corrections. Only the two correction pages import it, so nobody else downloads it.
import { isText, type RichNode } from '@/components/richText/nodes';
import { parseHtml } from '@/components/richText/parseHtml';
import { Editor, Extension, type Attribute } from '@tiptap/core';
import { Bold } from '@tiptap/extension-bold';
import { Document } from '@tiptap/extension-document';
import { HardBreak } from '@tiptap/extension-hard-break';
import { Heading } from '@tiptap/extension-heading';
import { HorizontalRule } from '@tiptap/extension-horizontal-rule';
import { Image } from '@tiptap/extension-image';
import { Italic } from '@tiptap/extension-italic';
import { BulletList, ListItem, OrderedList, TaskItem, TaskList } from '@tiptap/extension-list';
import { Paragraph } from '@tiptap/extension-paragraph';
import { Strike } from '@tiptap/extension-strike';
import { Subscript } from '@tiptap/extension-subscript';
import { Superscript } from '@tiptap/extension-superscript';
import { Text } from '@tiptap/extension-text';
import { TextAlign } from '@tiptap/extension-text-align';
import { BackgroundColor, Color, TextStyle } from '@tiptap/extension-text-style';
import { Underline } from '@tiptap/extension-underline';
import { Placeholder, UndoRedo } from '@tiptap/extensions';
import { DOMParser, Fragment, Slice, type ResolvedPos } from '@tiptap/pm/model';

export const textBlocks = ['paragraph', 'heading'];

/** The attributes of a paragraph or heading that are stored as styles, with the CSS property of each. */
const blockStyles = {
  lineHeight: 'line-height',
  letterSpacing: 'letter-spacing',
  marginTop: 'margin-top',
  marginBottom: 'margin-bottom',
  indent: 'padding-left',
  direction: 'direction',
};
export type BlockStyle = keyof typeof blockStyles;

const styleAttribute = (name: string, property: string): Attribute => ({
  default: null,
  parseHTML: (element) => element.style.getPropertyValue(property) || null,
  renderHTML: ({ [name]: value }: Record<string, unknown>) =>
    typeof value === 'string' ? { style: `${property}: ${value}` } : null,
});

const BlockStyles = Extension.create({
  name: 'blockStyles',
  addGlobalAttributes: () => [
    {
      types: textBlocks,
      attributes: Object.fromEntries(
        Object.entries(blockStyles).map(([name, property]) => [name, styleAttribute(name, property)]),
      ),
    },
  ],
});

const extensions = () => [
  Document,
  Paragraph,
  Text,
  HardBreak,
  Bold,
  Italic,
  Underline,
  Strike,
  Subscript.extend({ excludes: 'subscript superscript' }),
  Superscript.extend({ excludes: 'subscript superscript' }),
  TextStyle,
  Color,
  BackgroundColor,
  Heading.configure({ levels: [1, 2, 3] }),
  TextAlign.configure({ types: textBlocks }),
  BlockStyles,
  BulletList,
  OrderedList,
  ListItem,
  TaskList,
  TaskItem.configure({ a11y: { checkboxLabel: () => '完成' } }),
  HorizontalRule,
  Image.configure({
    inline: true,
    resize: { enabled: true, directions: ['bottom-right'], minWidth: 48, alwaysPreserveAspectRatio: true },
  }),
  UndoRedo,
  Placeholder.configure({ placeholder: '开始输入...' }),
];

/** Each line becomes a paragraph in the format at the cursor. The library by itself would drop the empty lines. */
function pastedLines(text: string, cursor: ResolvedPos): Slice {
  const { schema } = cursor.doc.type;
  const paragraphs = text
    .split(/\r\n?|\n/)
    .map((line) => schema.node('paragraph', null, line ? schema.text(line, cursor.marks()) : []));
  return Slice.maxOpen(Fragment.from(paragraphs));
}

/** The library ends the resizing of a picture only on "mouseup", which a finger that has dragged never raises. */
export function endResizing({ target }: TouchEvent): void {
  if (target instanceof Element && target.matches('[data-resize-handle]'))
    document.dispatchEvent(new MouseEvent('mouseup'));
}

export const createEditor = (element: HTMLElement, label: string): Editor =>
  new Editor({
    element,
    extensions: extensions(),
    // The content policy refuses injected style sheets.
    injectCSS: false,
    // Typing "1. " or pasting "*a*" must not turn into a format.
    enableInputRules: false,
    enablePasteRules: false,
    editorProps: {
      attributes: {
        class: 'rich-text as-written',
        role: 'textbox',
        'aria-multiline': 'true',
        'aria-label': label,
      },
      clipboardTextParser: pastedLines,
      scrollMargin: 20,
    },
  });

function toElement(node: RichNode): Node {
  if (isText(node)) return document.createTextNode(node.text);
  const element = document.createElement(node.name);
  for (const [name, value] of Object.entries(node.attrs)) element.setAttribute(name, value);
  element.append(...node.children.map(toElement));
  return element;
}

const isBreak = (node: RichNode) => !isText(node) && node.name === 'br';
const isBlock = (node: RichNode) =>
  !isText(node) && /^(p|h\d|div|[uod]l|hr|table|pre|blockquote)$/.test(node.name);

/** A student's essay is lines with breaks between them. Each becomes a paragraph, so that it can be formatted alone. */
function asParagraphs(nodes: RichNode[]): RichNode[] {
  if (nodes.some(isBlock)) return nodes;
  const lines: RichNode[][] = [[]];
  for (const node of nodes) {
    if (isBreak(node)) lines.push([]);
    else lines.at(-1)?.push(node);
  }
  return lines.map((children) => ({ name: 'p', attrs: {}, children }));
}

/** Replaces the content with cleaned HTML. This is no edit: it raises no update, and undo cannot take it back. */
export function loadHtml(editor: Editor, html: string): void {
  const container = document.createElement('div');
  container.append(...asParagraphs(parseHtml(html)).map(toElement));
  const content = DOMParser.fromSchema(editor.schema).parse(container, { preserveWhitespace: true });
  editor.chain().setMeta('addToHistory', false).setContent(content, { emitUpdate: false }).run();
}

/** An editor that holds nothing but one empty paragraph gives the empty text. */
export function htmlOf(editor: Editor): string {
  const html = editor.getHTML();
  return html === '<p></p>' ? '' : html;
}

export const countCharacters = (editor: Editor): number =>
  Array.from(editor.state.doc.textContent.replace(/\s/g, '')).length;
