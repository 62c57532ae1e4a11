// Joins a course's catalogue with the graph's lessons, and filters the result.
import type { KnowGraph, KnowGraphSection } from '@/features/supervisor/knowledge';

export interface KnowGraphChapter {
  directory: string;
  /** Whether the chapter lists its lessons before the member has tapped it. */
  startsOpen: boolean;
  sectionList: KnowGraphSection[];
}

/** In a catalogue of three levels, the units of the second level are the chapters. */
function catalogueChapters({ catalogLevel, courseArrangement, courseCatalog }: KnowGraph['course']) {
  if (catalogLevel === 'two') return courseArrangement;
  return catalogLevel === 'three' ? courseCatalog.flatMap(({ sectionList }) => sectionList) : [];
}

/** The lessons are matched by their position, so a graph with too few of them is rejected as a whole. */
export function rebuildCourseStructure({ course, sections }: KnowGraph): KnowGraphChapter[] {
  let placed = 0;
  const chapters = catalogueChapters(course).map(({ directory, isShow, sectionList }) => {
    const first = placed;
    placed += sectionList.length;
    return { directory, startsOpen: isShow === 0, sectionList: sections.slice(first, placed) };
  });
  if (placed > sections.length) throw new Error('知识图谱加载失败，请重试');
  return chapters;
}

/** An empty `chapter` or `level` stands for all of them. */
export function filterMuluList(all: KnowGraphChapter[], chapter: string, level: string): KnowGraphChapter[] {
  const chosen = all.filter(({ directory }) => !chapter || directory === chapter);
  if (!level) return chosen;
  return chosen
    .map((one) => ({ ...one, sectionList: one.sectionList.filter(({ status }) => status === level) }))
    .filter(({ sectionList }) => sectionList.length > 0);
}
