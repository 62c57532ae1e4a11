// Builds a course's catalogue from its outline, with recorded lessons, live classes around the present day, and papers.
import { DateAddDay, formatTime1, inChina, chinaDate } from '@/utils/dateUtils';
import { atTime, timeText } from '../../time';
import type { Course } from './courses';
import { bookAnswers, outlines } from './outlines';
import { pitches, teacherProfiles } from './pitches';

export interface Lesson {
  name: string;
  tags: string;
  sectionType: '点播' | '直播';
  videoId?: string;
  roomId?: string;
  sessionId?: string;
  stuCode?: string;
  startTime?: string;
  endTime?: string;
}

export interface Position {
  oneMulu: number;
  twoMulu: number;
  threeMulu: number;
}

/** The vendor knows how long a video lasts. Here, every lesson plays the same sample film. */
export const filmSeconds = 120;

/** The level that contains the lessons: the chapter in a catalogue of two levels, and the section in one of three. */
interface Group {
  directory: string;
  freeView: 0 | 1;
  lessons: Lesson[];
}

interface Chapter {
  directory: string;
  groups: Group[];
}

const outlineOf = (course: Course) => outlines[course.id] ?? [];
const hasSections = (course: Course) =>
  outlineOf(course).some(([, , lessons]) => typeof lessons !== 'string');

/** Returns the id of the course to which a video or a room belongs. */
export const courseIdIn = (id: string) => Number(/^(?:video|class)-(\d+)-/.exec(id)?.[1]);

/** The first class is published as a video, the second is recorded, the third is today, and the last has no room. */
function liveLessons({ id }: Course, now: Date): Lesson[] {
  const live = (name: string, days: number, number: number, more: Partial<Lesson>): Lesson => ({
    name,
    tags: '',
    sectionType: '直播',
    roomId: `class-${id}-${number}`,
    startTime: timeText(atTime(DateAddDay(now, days), 19, 30)),
    endTime: timeText(atTime(DateAddDay(now, days), 21)),
    ...more,
  });
  return [
    live('开班导学', -14, 1, { sessionId: '1', videoId: `video-${id}-live` }),
    live('作业讲评', -7, 2, { sessionId: '2' }),
    live('本周答疑', 0, 3, { stuCode: `qrv${id}k3` }),
    live('阶段串讲', 7, 4, {}),
  ];
}

/** The lessons of the first group can be watched without an enrolment. */
function chaptersOf(course: Course, now: Date): Chapter[] {
  const taught = outlineOf(course).map(([directory, , content], chapter): Chapter => {
    const sections = Object.entries(typeof content === 'string' ? { [directory]: content } : content);
    const groups = sections.map(([title, names], section): Group => ({
      directory: title,
      freeView: chapter + section === 0 ? 1 : 0,
      lessons: names.split('|').map((name, index) => ({
        name,
        tags: chapter + section + index === 0 ? '必看' : '',
        sectionType: '点播',
        videoId: `video-${course.id}-${chapter}-${section}-${index}`,
      })),
    }));
    return { directory, groups };
  });
  const lessons = liveLessons(course, now);
  const live: Group = { directory: hasSections(course) ? '每周直播' : '直播课', freeView: 0, lessons };
  return [...taught, { directory: '直播课', groups: [live] }];
}

export interface PlacedLesson extends Position {
  lesson: Lesson;
  /** The title of the chapter or section that directly contains the lesson. */
  directory: string;
  isTrial: boolean;
}

function placed(course: Course, group: Group, chapter: number, section: number): PlacedLesson[] {
  const [oneMulu, twoMulu] = hasSections(course) ? [chapter, section] : [-1, chapter];
  const { directory, freeView, lessons } = group;
  const shared = { directory, isTrial: freeView === 1, oneMulu, twoMulu };
  return lessons.map((lesson, threeMulu) => ({ lesson, ...shared, threeMulu }));
}

export const lessonsOf = (course: Course, now: Date): PlacedLesson[] =>
  chaptersOf(course, now).flatMap(({ groups }, chapter) =>
    groups.flatMap((group, section) => placed(course, group, chapter, section)),
  );

/** Returns the catalogue in the format of the app. `shown` returns the fields of a lesson that the user may see. */
export function catalogueOf(course: Course, now: Date, shown: (lesson: PlacedLesson) => object) {
  const chapters = chaptersOf(course, now).map(({ directory, groups }, chapter) => ({
    directory,
    isShow: Number(chapter === 0),
    sectionList: groups.map((group, section) => ({
      directory: group.directory,
      freeView: group.freeView,
      isShow: Number(chapter + section === 0),
      sectionList: placed(course, group, chapter, section).map(shown),
    })),
  }));
  return hasSections(course)
    ? { catalogLevel: 'three', courseCatalog: chapters }
    : { catalogLevel: 'two', courseArrangement: chapters.flatMap(({ sectionList }) => sectionList) };
}

const lessonNames = (lessons: string | Record<string, string>) =>
  (typeof lessons === 'string' ? [lessons] : Object.values(lessons)).join('、').replaceAll('|', '、');

function courseDetail(course: Course): string {
  const chapters = outlineOf(course).map(
    ([title, , lessons]) => `<p><b>${title}</b><br>${lessonNames(lessons)}</p>`,
  );
  const [promise, audience] = pitches[course.id] ?? [];
  const teachers = course.teacherInfo.map(
    ({ tchName }) => `<p><b>${tchName}</b><br>${teacherProfiles[tchName] ?? ''}</p>`,
  );
  const part = (title: string, html: string) =>
    `<h3 style="font-size:1.15em;margin-top:1.2em">${title}</h3>${html}`;
  const services = ['视频可以倍速、反复观看，也可以下载', '每周直播答疑，错过可看回放', '配有电子讲义'];
  return [
    promise ? `<p>${promise}</p>` : '',
    audience ? part('适合谁学', `<p>${audience}</p>`) : '',
    part('学什么', chapters.join('')),
    part('主讲老师', teachers.join('')),
    part('课程服务', `<ul>${services.map((service) => `<li>${service}</li>`).join('')}</ul>`),
  ].join('');
}

/** Returns the fields of the sales page that a course's card does not have. */
export function introductionOf(course: Course, now: Date) {
  const { year } = inChina(now);
  return {
    courseHour: lessonsOf(course, now).length,
    startTime: formatTime1(chinaDate(year, 1, 1)),
    endTime: formatTime1(chinaDate(year + 1, 3, 31)),
    courseDetail: courseDetail(course),
  };
}

/** Returns the papers of a course by their file names, each with its title and its paragraphs. */
export function papersOf(course: Course): Map<string, { name: string; texts: string[] }> {
  const notes = outlineOf(course).flatMap(([title, keyPoint, lessons], index) => [
    `${index + 1}．${title}：${lessonNames(lessons)}`,
    `要点：${keyPoint}`,
  ]);
  const papers = new Map([['notes.pdf', { name: `${course.name} 要点讲义`, texts: notes }]]);
  const answers = bookAnswers[course.id];
  return answers ? papers.set('answers.pdf', { name: `${course.name} 图书答案`, texts: answers }) : papers;
}
