// The toolbar of the correction editor: its buttons in groups, what each does, and when it is drawn as active.
import { text } from '@/api/read';
import type { ChainedCommands, Editor } from '@tiptap/core';
import { redoDepth, undoDepth } from '@tiptap/pm/history';
import type { Component } from 'vue';
import SpaceAboveIcon from '~icons/lucide/arrow-up-to-line';
import SpaceBelowIcon from '~icons/lucide/arrow-down-to-line';
import ColourIcon from '~icons/lucide/baseline';
import BoldIcon from '~icons/lucide/bold';
import Heading1Icon from '~icons/lucide/heading-1';
import Heading2Icon from '~icons/lucide/heading-2';
import Heading3Icon from '~icons/lucide/heading-3';
import BackgroundIcon from '~icons/lucide/highlighter';
import ItalicIcon from '~icons/lucide/italic';
import BulletsIcon from '~icons/lucide/list';
import LineHeightIcon from '~icons/lucide/list-chevrons-up-down';
import OutdentIcon from '~icons/lucide/list-indent-decrease';
import IndentIcon from '~icons/lucide/list-indent-increase';
import NumbersIcon from '~icons/lucide/list-ordered';
import ChecksIcon from '~icons/lucide/list-todo';
import DividerIcon from '~icons/lucide/minus';
import LetterSpacingIcon from '~icons/lucide/move-horizontal';
import DirectionIcon from '~icons/lucide/pilcrow-left';
import RedoIcon from '~icons/lucide/redo-2';
import PlainIcon from '~icons/lucide/remove-formatting';
import StrikeIcon from '~icons/lucide/strikethrough';
import SubscriptIcon from '~icons/lucide/subscript';
import SuperscriptIcon from '~icons/lucide/superscript';
import CentreIcon from '~icons/lucide/text-align-center';
import RightIcon from '~icons/lucide/text-align-end';
import JustifyIcon from '~icons/lucide/text-align-justify';
import LeftIcon from '~icons/lucide/text-align-start';
import ClearIcon from '~icons/lucide/trash-2';
import UnderlineIcon from '~icons/lucide/underline';
import UndoIcon from '~icons/lucide/undo-2';
import { textBlocks, type BlockStyle } from './richEditor';

/**
 * Each name is at once the action of a colour tool and the attribute that `colourAtCursor` reads
 * from the textStyle mark, so the two uses have to change together.
 */
export type ColourName = 'color' | 'backgroundColor';

/**
 * Adds its steps to the chain and returns it without running it, so nothing happens until the
 * caller calls run. The editor is passed for reading the state from which the steps are worked
 * out.
 */
type Apply = (chain: ChainedCommands, editor: Editor) => ChainedCommands;

export interface Tool {
  label: string;
  icon: Component;
  /** A command, or the name of the dialog that the component opens. */
  action: Apply | ColourName | 'clear';
  /**
   * Left out for tools without an on state, such as undo, indent or the divider.
   */
  isActive?: (editor: Editor) => boolean;
  /** Whether the tool would change anything now. Most tools always do. */
  isUsable?: (editor: Editor) => boolean;
}

/**
 * Builds a tool without `isUsable`. Undo and redo need that check and are therefore written out as
 * objects below.
 */
const tool = (label: string, icon: Component, action: Tool['action'], isActive?: Tool['isActive']): Tool => ({
  label,
  icon,
  action,
  isActive,
});

/**
 * Returns a check rather than a result, so it can be asked again after each change of the
 * selection.
 */
const is = (name: string, attributes?: object) => (editor: Editor) => editor.isActive(name, attributes);

/**
 * The same mark name toggles the format and asks for its state, so it has to be the name that the
 * editor's schema knows.
 */
const mark = (label: string, icon: Component, name: string) =>
  tool(label, icon, (chain) => chain.toggleMark(name), is(name));

/**
 * The level is part of the check, so inside a level 2 heading only that button is active. Tapping
 * it there turns the heading back into a paragraph.
 */
const heading = (level: 1 | 2 | 3, icon: Component) =>
  tool(`标题${level}`, icon, (chain) => chain.toggleHeading({ level }), is('heading', { level }));

/**
 * The check names no node type, so it holds for a paragraph and a heading alike.
 */
const align = (label: string, icon: Component, textAlign: string) =>
  tool(
    label,
    icon,
    (chain) => chain.toggleTextAlign(textAlign),
    (editor) => editor.isActive({ textAlign }),
  );

/**
 * Looks only at the block in which the selection starts. The callers rely on an unset style
 * reading as an empty string.
 */
const styleAtCursor = (editor: Editor, name: BlockStyle) =>
  text(editor.state.selection.$from.parent.attrs[name]);

/**
 * `updateAttributes` changes nodes of one type only, so the chain gets a step for each type in
 * `textBlocks`. Otherwise a selection across different block types would be styled in part. Null
 * removes the style.
 */
const setStyle = (chain: ChainedCommands, name: BlockStyle, value: string | null) =>
  textBlocks.reduce((next, type) => next.updateAttributes(type, { [name]: value }), chain);

/**
 * The first selected block decides for all of them: if it has the style, every block loses it,
 * otherwise every block gets `value`. Any value counts as set, so a line height of 1.5 is removed
 * by the first tap and becomes 2 only with the second.
 */
const blockStyle = (label: string, icon: Component, name: BlockStyle, value: string) =>
  tool(
    label,
    icon,
    (chain, editor) => setStyle(chain, name, styleAtCursor(editor, name) ? null : value),
    (editor) => styleAtCursor(editor, name) !== '',
  );

/** In em. `RichText` shows no deeper indent. */
const DEEPEST_INDENT = 4;

/**
 * The new depth is worked out from the first selected block and given to all of them, so blocks
 * with different indents end up equal.
 */
const indentBy =
  (step: 1 | -1): Apply =>
  (chain, editor) => {
    // Without an indent `parseFloat` gives NaN, which becomes 0. For 2em it gives 2.
    const now = parseFloat(styleAtCursor(editor, 'indent')) || 0;
    // At 4em a further step in stays at 4, since the smaller of 4 and 5 is taken.
    const depth = Math.min(DEEPEST_INDENT, now + step);
    // From 1em a step out gives 0, which removes the style instead of storing 0em. From no indent
    // it gives -1 and also null, so no negative indent is stored.
    return setStyle(chain, 'indent', depth > 0 ? `${depth}em` : null);
  };

/** The library's command would replace the selected words. */
const divide: Apply = (chain, editor) =>
  chain.setTextSelection(editor.state.selection.to).setHorizontalRule();

/** The stored marks are those of the next typed character. The library's command leaves them alone. */
const removeFormat: Apply = (chain) =>
  chain
    .unsetAllMarks()
    .clearNodes()
    .command(({ tr }) => !!tr.setStoredMarks([]));

/**
 * Each inner array is one group, in the order of drawing. Tools whose action is a string have no
 * chain to run and are left to the component.
 */
export const toolGroups: Tool[][] = [
  [
    {
      label: '撤销',
      icon: UndoIcon,
      action: (chain) => chain.undo(),
      // With no step in the history there is nothing to undo, as right after loading.
      isUsable: ({ state }) => undoDepth(state) > 0,
    },
    {
      label: '重做',
      icon: RedoIcon,
      action: (chain) => chain.redo(),
      isUsable: ({ state }) => redoDepth(state) > 0,
    },
  ],
  [
    mark('加粗', BoldIcon, 'bold'),
    mark('斜体', ItalicIcon, 'italic'),
    mark('下划线', UnderlineIcon, 'underline'),
    mark('删除线', StrikeIcon, 'strike'),
    tool('文字颜色', ColourIcon, 'color'),
    tool('背景颜色', BackgroundIcon, 'backgroundColor'),
  ],
  [heading(1, Heading1Icon), heading(2, Heading2Icon), heading(3, Heading3Icon)],
  [
    align('左对齐', LeftIcon, 'left'),
    align('居中', CentreIcon, 'center'),
    align('右对齐', RightIcon, 'right'),
    align('两端对齐', JustifyIcon, 'justify'),
  ],
  [
    tool('待办列表', ChecksIcon, (chain) => chain.toggleTaskList()),
    tool('编号列表', NumbersIcon, (chain) => chain.toggleOrderedList(), is('orderedList')),
    tool('项目列表', BulletsIcon, (chain) => chain.toggleBulletList(), is('bulletList')),
    tool('减少缩进', OutdentIcon, indentBy(-1)),
    tool('增加缩进', IndentIcon, indentBy(1)),
  ],
  [
    blockStyle('行高', LineHeightIcon, 'lineHeight', '2'),
    blockStyle('字间距', LetterSpacingIcon, 'letterSpacing', '2em'),
    blockStyle('段前距', SpaceAboveIcon, 'marginTop', '20px'),
    blockStyle('段后距', SpaceBelowIcon, 'marginBottom', '20px'),
  ],
  [
    mark('下标', SubscriptIcon, 'subscript'),
    mark('上标', SuperscriptIcon, 'superscript'),
    blockStyle('从右到左', DirectionIcon, 'direction', 'rtl'),
  ],
  [
    tool('分割线', DividerIcon, divide),
    tool('清除格式', PlainIcon, removeFormat),
    tool('清空', ClearIcon, 'clear'),
  ],
];

/** A white background counts as none. Stored HTML may name it in either form. */
const isWhite = (colour: string) => /^(#f{6}|rgb\(255, 255, 255\))$/i.test(colour);

/**
 * A white background reads as an empty string, so it looks the same as none. White text keeps its
 * value, because it is a visible choice.
 */
export function colourAtCursor(editor: Editor, name: ColourName): string {
  const colour = text(editor.getAttributes('textStyle')[name]);
  return name === 'backgroundColor' && isWhite(colour) ? '' : colour;
}

export function applyColour(editor: Editor, name: ColourName, hex: string): void {
  // Focus goes back to the editor first, so that the colour applies to its selection and typing
  // can go on there.
  const chain = editor.chain().focus();
  // Choosing white as background removes the colour instead of storing it, which matches what
  // `colourAtCursor` reports.
  if (name === 'color') chain.setColor(hex).run();
  else if (isWhite(hex)) chain.unsetBackgroundColor().run();
  else chain.setBackgroundColor(hex).run();
}
