// The knowledge graph: a member's mastery of each lesson of a bound course, and of the exam points in it.
import type { KnowGraphSection, MasteryLevel } from '@/features/supervisor/knowledge';
import { calls, refuse, type Call } from '../../call';
import type { Bank } from '../../exam/banks/banks';
import type { LatestAnswers } from '../../exam/study/studyData';
import { stateOf } from '../../exam/study/studyOverview';
import { catalogueOf, lessonsOf } from '../../catalogue/courses/catalogues';
import { courseById, type Course } from '../../catalogue/courses/courses';
import { aiCourseById, supervisedBank } from './aiCourses';
import { activeMember } from './members';
import { latestAnswers, percentRight, questionsOn } from './progress';

const mastered = 2;

const levelBelowMastery = (accuracy = 0): MasteryLevel =>
  accuracy >= 60 ? '熟练应用' : accuracy >= 30 ? '基础理解' : '未掌握';

/** The figures of all questions on these exam points. "已掌握" means the same as in the study statistics. */
function masteryOf(bank: Bank, latest: LatestAnswers, points: string[]) {
  const questions = questionsOn(bank, points);
  const asked = questions.map((question) => ({ question, answer: latest.get(question.id) }));
  const accuracy = percentRight(questions, latest);
  const status: MasteryLevel = stateOf(asked) === mastered ? '已掌握' : levelBelowMastery(accuracy);
  return {
    status,
    accuracy,
    doneCount: asked.filter(({ answer }) => answer).length,
    totalCount: questions.length,
  };
}

function sectionOf(bank: Bank, latest: LatestAnswers, title: string, points: string[]): KnowGraphSection {
  const items = points.map((name) => {
    const { status, accuracy, doneCount } = masteryOf(bank, latest, [name]);
    return { name, tag: status, accuracy, count: doneCount };
  });
  return { title, items, ...masteryOf(bank, latest, points) };
}

/** The graph opens the chapters whose `isShow` is 0, whereas the classroom opens those with 1. */
function graphCatalogue(course: Course, now: Date) {
  const inverted = <Unit extends { isShow: number }>(unit: Unit) => ({ ...unit, isShow: 1 - unit.isShow });
  const catalogue = catalogueOf(course, now, ({ lesson }) => ({ name: lesson.name }));
  return {
    catalogLevel: catalogue.catalogLevel,
    courseArrangement: catalogue.courseArrangement?.map(inverted),
    courseCatalog: catalogue.courseCatalog?.map((unit) =>
      inverted({ ...unit, sectionList: unit.sectionList.map(inverted) }),
    ),
  };
}

function knowledgeGraph(call: Call) {
  const member = activeMember(call);
  const courseId = call.number('courseId');
  const [course, taught] = [courseById(courseId), aiCourseById(courseId)];
  const isBound = member.subjectDaos.some((bound) => bound.courseId === courseId);
  if (!course || !taught || !isBound) return refuse('暂无相关课程', 404);
  const bank = supervisedBank(taught.subject);
  const latest = latestAnswers(call, member, bank);
  // The live classes come after the recorded lessons, and have no exam points.
  const sections = lessonsOf(course, call.now).map(({ lesson }, index) =>
    sectionOf(bank, latest, lesson.name, taught.lessons[index]?.examPoints ?? []),
  );
  const levelOfPoint = new Map(sections.flatMap(({ items }) => items.map(({ name, tag }) => [name, tag])));
  return {
    masteredCount: [...levelOfPoint.values()].filter((level) => level === '已掌握').length,
    totalCount: levelOfPoint.size,
    sections,
    course: graphCatalogue(course, call.now),
  };
}

export default calls({ 'GET /api/aiSupervisor/knowGraphOriginal/getUserKnowledgeGraph': knowledgeGraph });
