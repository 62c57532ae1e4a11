// The subject that the student has chosen, and the chapter tree on screen. A reply for an earlier choice, or for another
// account, comes too late; when a tree can't be had, the choice goes back to the one that is still there.
import { readUser } from '@/api/user';
import { RequestGate } from '@/questions/bank/timing';
import { computed, shallowRef } from 'vue';
import * as chapters from './chapterTree';
import { getChapterTree } from './practiceTabApi';
import { firstSubject, type Subject } from './subjects';

type Shown = { phase: 'loading' } | { phase: 'failed' } | { phase: 'there'; tree: chapters.ChapterTree };

export function useChapterTree() {
  const subject = shallowRef<Subject>(firstSubject);
  const shown = shallowRef<Shown>({ phase: 'loading' });
  const gate = new RequestGate();

  const treeOnScreen = () => (shown.value.phase === 'there' ? shown.value.tree : undefined);

  /** The tree of the chosen subject: only from it can a practice start. */
  const tree = computed(() => {
    const found = treeOnScreen();
    return found?.of === subject.value ? found : undefined;
  });

  /** Rejects when there is no tree to show; false when the student has asked for another one meanwhile. */
  async function load(of: Subject, remark: string): Promise<boolean> {
    const ticket = gate.next('tree');
    const { userOpenid } = readUser();
    if (shown.value.phase === 'failed') shown.value = { phase: 'loading' };
    try {
      const loaded = await getChapterTree(of, remark);
      if (!gate.current('tree', ticket)) return false;
      if (readUser().userOpenid !== userOpenid) throw new Error('登录账号已变化，请重试');
      shown.value = { phase: 'there', tree: chapters.withOpened(loaded, treeOnScreen()) };
      subject.value = of;
      return true;
    } catch (failure) {
      if (!gate.current('tree', ticket)) return false;
      const before = treeOnScreen();
      if (before) subject.value = before.of;
      else shown.value = { phase: 'failed' };
      throw failure;
    }
  }

  function panel(chapter: chapters.Chapter): void {
    const before = treeOnScreen();
    if (before) shown.value = { phase: 'there', tree: chapters.panel(before, chapter) };
  }

  return { subject, shown, tree, load, panel };
}
