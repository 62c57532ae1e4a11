// The lists of the home tab, one set for each category and tab. A reply goes to the set that it was asked for, so a
// late one never shows under another tab; a set stays while it is asked for anew.
import { computed, reactive, ref } from 'vue';
import { getlargeCategory, tabsOf, type Category, type Tab } from './categories';
import { getCourseLists } from './homeApi';
import type { Course, Lists } from './homeRecords';

type ListSet = { phase: 'loading' } | { phase: 'failed' } | { phase: 'there'; lists: Lists };

/** Courses of one kind stand together, the kinds in the order of their first course. */
export function groupByCourseType(courses: Course[]): { courseType: string; list: Course[] }[] {
  const groups = new Map<string, Course[]>();
  for (const course of courses) {
    const group = groups.get(course.courseType);
    if (group) group.push(course);
    else groups.set(course.courseType, [course]);
  }
  return [...groups].map(([courseType, list]) => ({ courseType, list }));
}

export function useHomeLists() {
  const largeCategory = ref<Category>('MPACC');
  const selectType = ref<Tab>('推荐');
  const sets = reactive(new Map<string, ListSet>());

  const nameOf = (category: Category, tab: Tab) => `${category} ${tab}`;
  const shown = computed(
    (): ListSet => sets.get(nameOf(largeCategory.value, selectType.value)) ?? { phase: 'loading' },
  );

  /** Asks for what is shown. */
  async function loadLists(): Promise<void> {
    const [category, tab] = [largeCategory.value, selectType.value];
    const name = nameOf(category, tab);
    const isThere = () => sets.get(name)?.phase === 'there';
    if (!isThere()) sets.set(name, { phase: 'loading' });
    try {
      sets.set(name, { phase: 'there', lists: await getCourseLists(category, tab) });
    } catch (error) {
      console.info('首页课程加载失败', error);
      if (!isThere()) sets.set(name, { phase: 'failed' });
    }
  }

  async function selectSubs(category: Category): Promise<void> {
    largeCategory.value = category;
    selectType.value = '推荐';
    await loadLists();
  }

  /** The recommended lists are there already. */
  async function clickSelectType(tab: Tab): Promise<void> {
    selectType.value = tab;
    if (tab !== '推荐') await loadLists();
  }

  const allLists = () =>
    [...sets.values()].flatMap((listSet) => (listSet.phase === 'there' ? listSet.lists : []));

  function markBooked(id: number): void {
    for (const live of allLists().flatMap((lists) => lists.live)) if (live.id === id) live.appointment = 1;
  }

  /** The student has enrolled, here or on the course's own page. */
  function updateUserCourseStatus(id: unknown): void {
    for (const course of allLists().flatMap((lists) => lists.courses)) {
      if (course.id === id) course.userEntry = true;
    }
  }

  return {
    largeCategory,
    selectType,
    typeList: computed(() => tabsOf(largeCategory.value)),
    shown,
    loadLists,
    /** Starts with the category of the student's exam. */
    loadFirst: () => selectSubs(getlargeCategory()),
    selectSubs,
    clickSelectType,
    markBooked,
    updateUserCourseStatus,
  };
}
