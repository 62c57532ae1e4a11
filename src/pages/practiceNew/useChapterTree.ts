// Holds the chosen subject and the chapter tree on screen. If a tree fails to load, the choice returns to the subject
// whose tree is still shown.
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

  /** Reloads the progress of the chosen subject, unless a request is already running. */
  const refresh = async () => loading.value || load(subject.value, lastRemark);

  watch(loading, (isLoading) => {
    if (!isLoading && onScreen.value) subject.value = onScreen.value.of;
  });

  /**
   * The tree of the chosen subject. It is undefined while another subject's tree is still shown, because no practice
   * can be started from that one.
   */
  const tree = computed(() => (onScreen.value?.of === subject.value ? onScreen.value : undefined));

  const panel = (chapter: chapters.Chapter) => change((before) => chapters.panel(before, chapter));

  return { subject, shown, tree, failure, load, refresh, panel };
}
