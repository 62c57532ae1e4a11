// The lists of the home tab, one set for each category and tab. A reply goes to the set that it was asked for, so a
// late one never shows under another tab; a set stays while it is asked for anew.
import { useLoaded } from '@/api/loaded';
import { useNow } from '@/components/time/useNow';
import type { LiveClass } from '@/features/lessons/liveClasses';
import { readDate } from '@/utils/dateUtils';
import { grouped } from '@/utils/lists';
import { computed, ref } from 'vue';
import { getlargeCategory, tabsOf, type Category, type Tab } from './categories';
import { getCourseLists } from './homeApi';
import type { Course } from './homeRecords';

/** Courses of one kind stand together, the kinds in the order of their first course. */
export const groupByCourseType = (courses: Course[]): { courseType: string; list: Course[] }[] =>
  grouped(courses, ({ courseType }) => courseType).map(([courseType, list]) => ({ courseType, list }));

/** The home tab stays open for hours, so a class begins and ends by the clock and not only with the next reload. */
function stateOf({ startTime, endTime, appointment }: LiveClass, now: number): number {
  if (readDate(endTime).getTime() <= now) return -2;
  return readDate(startTime).getTime() <= now ? -1 : appointment;
}

export function useHomeLists() {
  const largeCategory = ref<Category>('MPACC');
  const selectType = ref<Tab>('推荐');
  const {
    shown: loaded,
    failure,
    load: loadLists,
    change,
  } = useLoaded(() => getCourseLists(largeCategory.value, selectType.value), '加载失败，请重试', {
    key: () => `${largeCategory.value} ${selectType.value}`,
  });

  const now = useNow(60_000);
  const shown = computed(() => {
    if (loaded.value.phase !== 'there') return loaded.value;
    const { live, ...lists } = loaded.value.value;
    const current = live.map((one) => ({ ...one, appointment: stateOf(one, now.value) }));
    return { phase: 'there' as const, value: { ...lists, live: current } };
  });

  async function selectSubs(category: Category): Promise<void> {
    largeCategory.value = category;
    selectType.value = '推荐';
    await loadLists();
  }

  /** The recommended lists of an earlier day lie under another tab. */
  let isOutdated = false;

  /** The recommended lists are asked for once a day. */
  async function clickSelectType(tab: Tab): Promise<void> {
    selectType.value = tab;
    if (tab === '推荐' && shown.value.phase === 'there' && !isOutdated) return;
    if (tab === '推荐') isOutdated = false;
    await loadLists();
  }

  async function loadNewDay(): Promise<void> {
    isOutdated = selectType.value !== '推荐';
    await loadLists();
  }

  const markBooked = (id: number) =>
    change((lists) => ({
      ...lists,
      live: lists.live.map((live) => (live.id === id ? { ...live, appointment: 1 } : live)),
    }));

  /** The student has enrolled, here or on the course's own page. */
  const updateUserCourseStatus = (id: unknown) =>
    change((lists) => ({
      ...lists,
      courses: lists.courses.map((course) => (course.id === id ? { ...course, userEntry: true } : course)),
    }));

  return {
    largeCategory,
    selectType,
    typeList: computed(() => tabsOf(largeCategory.value)),
    shown,
    failure,
    loadLists,
    loadNewDay,
    /** Starts with the category of the student's exam. */
    loadFirst: () => selectSubs(getlargeCategory()),
    selectSubs,
    clickSelectType,
    markBooked,
    updateUserCourseStatus,
  };
}
