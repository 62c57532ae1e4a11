/*
 * Mounts the editor together with the reader's view of the same HTML and checks that both agree
 * after edits, loads and toolbar taps. The HTML is held in a ref that stands for the page: the
 * editor reports a change, the ref takes it, and the new value comes back to the editor. Several
 * tests empty the ref and fill it again, which forces a real load where an echo would not.
 * Positions follow ProseMirror's counting, in which 1 is the start of the text in the first
 * paragraph.
 */
import EssayText from '@/features/essays/EssayText.vue';
import { htmlToText, textToMarkup } from '@/features/essays/markup';
import { screen } from '@testing-library/dom';
import { fireEvent, render } from '@testing-library/vue';
import type { TiptapEditorHTMLElement } from '@tiptap/core';
import { expect, it } from 'vitest';
import { h, nextTick, ref } from 'vue';
import UmRichEditor from './UmRichEditor.vue';

/** An editor with its page's echo, beside what a reader sees of the same text. */
function mount(content: string) {
  // Because the render function reads this ref, each reported change returns to the editor as its
  // `modelValue`, just as on a real page.
  const html = ref(content);
  const onUpdate = (changed: string) => (html.value = changed);
  render(() => [
    h(UmRichEditor, { label: '正文', modelValue: html.value, 'onUpdate:modelValue': onUpdate }),
    h('article', h(EssayText, { content: html.value })),
  ]);
  // Tiptap keeps the editor on its DOM element, which gives the tests direct access to its
  // commands and state.
  const { editor } = screen.getByLabelText<TiptapEditorHTMLElement>('正文');
  if (!editor) throw new Error('The editor was not created.');
  return { html, editor };
}

const press = (label: string) => fireEvent.click(screen.getByLabelText(label));

it('keeps signs, blanks and empty lines through an edit and the next load, and counts without them', async () => {
  // Holds what HTML would alter: signs with a meaning in markup, repeated and leading blanks, an
  // empty line and a line break at the end.
  const typed = '  a < b & $5 … $10\n\n　　两  格\n';
  const { html, editor } = mount(textToMarkup(typed));
  editor.commands.insertContentAt(1, { type: 'text', text: ' ' });
  await nextTick();
  const saved = html.value;
  // The extra blank at the front is the one inserted at position 1.
  expect(htmlToText(saved)).toBe(` ${typed}`);
  // Ten signs, letters and digits in the first line and two characters in the last make 12. Blanks
  // and line breaks do not count.
  expect(screen.getByText('12 字')).toBeTruthy();

  // Setting `saved` right away would be no change at all. Emptying first makes the editor parse
  // the stored HTML anew.
  html.value = '';
  await nextTick();
  expect(screen.getByText('0 字')).toBeTruthy();
  html.value = saved;
  await nextTick();
  expect(editor.getHTML()).toBe(saved);
});

it('leaves the cursor alone when the page echoes an edit, and cannot undo the load', async () => {
  const { html, editor } = mount('一二三');
  // Position 2 lies behind the first character, so the cursor stands at 3 after the insertion.
  // Loading the echo as new content would move it.
  editor.chain().setTextSelection(2).insertContent('加').run();
  await nextTick();
  expect(editor.state.selection.from).toBe(3);
  await press('撤销');
  // The first undo takes back the insertion. The second must find nothing, or it would empty the
  // text that was loaded.
  await press('撤销');
  expect(html.value).toBe('<p>一二三</p>');
});

it('reports a typed character after the next frame, or at once when the focus leaves', async () => {
  const { html, editor } = mount('一');
  const type = (text: string) => {
    // A browser sends this event ahead of typed input, whereas a command sends none, so it is
    // raised by hand.
    editor.view.dom.dispatchEvent(new InputEvent('beforeinput', { bubbles: true }));
    editor.commands.insertContentAt(1, text);
  };
  type('二');
  await expect.poll(() => html.value).toBe('<p>二一</p>');
  type('三');
  await fireEvent.focusOut(editor.view.dom);
  // No waiting here: the change has to be reported by the time the focus has left. Each character
  // goes in at the start, so the latest stands first.
  expect(html.value).toBe('<p>三二一</p>');
});

it('keeps the blanks and empty lines of pasted text', () => {
  const { html } = mount('<p></p>');
  // Contains a bold tag as plain words, which has to arrive as text and not as a format.
  const pasted = '  一 <b>\n\n二';
  // Offers plain text only and answers every other type with an empty string.
  const clipboardData = { getData: (type: string) => (type === 'text/plain' ? pasted : '') };
  screen.getByLabelText('正文').dispatchEvent(Object.assign(new Event('paste'), { clipboardData }));
  expect(htmlToText(html.value)).toBe(pasted);
});

it('takes the new size of a picture when the finger leaves its handle', async () => {
  const { html, editor } = mount('<p><img src="/a.png" width="100"></p>');
  const picture = editor.view.dom.querySelector('[data-resize-wrapper] img');
  const handle = editor.view.dom.querySelector('[data-resize-handle]');
  if (!picture || !handle) throw new Error('The picture has no handle.');
  await fireEvent.touchStart(handle, { touches: [{ clientX: 0, clientY: 0 }] });
  // Nothing is laid out in this test, so the size after the drag is set by hand.
  Object.defineProperty(picture, 'offsetWidth', { value: 160 });
  // The width is read when the touch ends, so the 160 set above replaces the stored 100.
  await fireEvent.touchEnd(handle);
  expect(html.value).toContain('width="160"');
});

it('loads nothing that could run or cover the page', () => {
  // Covers four cases at once: a fixed position, a click handler, a picture with a script address
  // and a script element. Only the character itself remains.
  const { editor } = mount(
    '<p style="position:fixed" onclick="x()">文<img src="javascript:x()"><script>x()</script></p>',
  );
  expect(editor.getHTML()).toBe('<p>文</p>');
});

it.each([
  ['加粗', 'strong'],
  ['斜体', 'em'],
  ['下划线', 'u'],
  ['删除线', 's'],
  ['标题2', 'h2'],
  ['两端对齐', '[style*=justify]'],
  ['待办列表', 'li[data-checked=false]'],
  ['编号列表', 'ol li'],
  ['行高', '[style*=line-height]'],
  ['字间距', '[style*=letter-spacing]'],
  ['段前距', '[style*=margin-top]'],
  ['段后距', '[style*=margin-bottom]'],
  ['上标', 'sup'],
  ['从右到左', '[style*=rtl]'],
])('shows the reader %s, also after a reload, until it is tapped again', async (label, selector) => {
  const { html, editor } = mount('正文');
  // Looks in the reader's article and not in the editor, so a format that only the editor can draw
  // would fail.
  const isShown = () => screen.getByRole('article').querySelector(selector) !== null;
  // The end is far beyond the text and is cut to the document's size, so everything is selected.
  const selectText = () => editor.commands.setTextSelection({ from: 0, to: 99 });
  selectText();
  await press(label);
  expect(isShown()).toBe(true);

  const saved = html.value;
  // The empty value in between makes the second one a real load.
  for (const loaded of ['', saved]) {
    html.value = loaded;
    await nextTick();
  }
  expect(editor.getHTML()).toBe(saved);
  // Loading has replaced the content, so the selection has to be made again before the second tap.
  selectText();
  await press(label);
  expect(isShown()).toBe(false);
});

// Positions 2 to 4 cover the second and third character. Both survive, the line follows them, and
// the fourth moves to a paragraph of its own.
it.each([
  ['words', { from: 2, to: 4 }, '<p>一二三</p><hr><p>四</p>'],
  ['everything', { from: 0, to: 99 }, '<p>一二三四</p><hr><p></p>'],
])('draws a line after the selected %s', async (_, selection, text) => {
  const { html, editor } = mount('<p>一二三四</p>');
  editor.commands.setTextSelection(selection);
  await press('分割线');
  expect(html.value).toBe(text);
});

it('removes every format of the selection', async () => {
  const { html, editor } = mount(
    '<h1 style="text-align:center;line-height:2"><b>题</b></h1><p style="padding-left:2em">文</p>',
  );
  editor.commands.setTextSelection({ from: 0, to: 99 });
  await press('清除格式');
  expect(html.value).toBe('<p>题</p><p>文</p>');
});

it('removes the format of what is typed next when nothing is selected', async () => {
  const { html, editor } = mount('<p><s>旧</s></p>');
  // Position 2 is the end of the struck text, where the next character would normally inherit the
  // strike.
  editor.commands.setTextSelection(2);
  await press('清除格式');
  // Inserted by a transaction, as typing does, so the stored marks decide on its format.
  editor.view.dispatch(editor.state.tr.insertText('新'));
  expect(html.value).toBe('<p><s>旧</s>新</p>');
});

it('tells the page of the empty text only after the clearing was confirmed', async () => {
  const { html } = mount('正文');
  await press('清空');
  await fireEvent.click(await screen.findByText('取消'));
  // Cancelling leaves the text as it was, and only the second round confirms.
  expect(html.value).toBe('正文');
  await press('清空');
  await fireEvent.click(await screen.findByText('确定'));
  await expect.poll(() => html.value).toBe('');
});
