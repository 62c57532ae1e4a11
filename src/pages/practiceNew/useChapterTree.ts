// The subject that the student has chosen, and the chapter tree on screen. When a tree can't be had, the choice goes
// back to the one that is still there.
import { useLoaded } from '@/api/loaded';
import { computed, shallowRef, watch } from 'vue';
import * as chapters from './chapterTree';
import { getChapterTree } from './practiceTabApi';
import { firstSubject, type Subject } from './subjects';

export function useChapterTree() {
  const subject = shallowRef<Subject>(firstSubject);
  const { shown, value: onScreen, loading, failure, load, change } = useLoaded(fetchTree);

  let lastRemark = '全部';

  async function fetchTree(of: Subject, remark: string): Promise<chapters.ChapterTree> {
    lastRemark = remark;
    return chapters.withOpened(await getChapterTree(of, remark), onScreen.value);
  }

  /** Reads the progress of the chosen subject again, unless a request is already under way. */
  const refresh = async () => loading.value || load(subject.value, lastRemark);

  watch(loading, (isLoading) => {
    if (!isLoading && onScreen.value) subject.value = onScreen.value.of;
  });

  /** The tree of the chosen subject: only from it can a practice start. */
  const tree = computed(() => (onScreen.value?.of === subject.value ? onScreen.value : undefined));

  const panel = (chapter: chapters.Chapter) => change((before) => chapters.panel(before, chapter));

  return { subject, shown, tree, failure, load, refresh, panel };
}
