// The timetable of live classes. It is calculated from the date, so that a class always starts soon.
import { TimertoDate2 } from '@/utils/dateUtils';
import { atTime, timeText } from '../../time';
import { courseById, type Course } from './courses';

export interface LiveClass {
  id: number;
  courseId: number;
  name: string;
  courseType: string;
  teacher: string;
  videoImg: Course['courseImg'];
  courseTag: string[];
  startTime: string;
  endTime: string;
  /** With 0, everyone who is signed in can enter. With 1, only enrolled students can. */
  ifFree: 0 | 1;
  courseRoom: { roomId: string; sessionId: string; stuCode: string };
  peopleNum: number;
}

type Topic = [courseId: number, name: string, ifFree: 0 | 1];

/** One timetable for each tab of the home page, with the hours at which classes begin, and their topics in turn. */
const timetables: { tab: string; starts: number[]; topics: Topic[] }[] = [
  {
    tab: '推荐',
    starts: [9, 12.5, 16, 19.5],
    topics: [
      [102, '应用题三步走：设、列、验', 0],
      [103, '假言命题一小时讲透', 0],
      [203, '论证推理：削弱题怎么选', 1],
      [105, '长难句晚读：拆开再翻译', 0],
      [201, '数列与等差等比的快解', 1],
      [104, '写作现场批改：开头第一段', 0],
      [106, '今年怎么选学校：看三组数字', 0],
      [301, '复试专业课：合并报表答疑', 1],
    ],
  },
  {
    tab: '财会证书',
    starts: [10.5, 20],
    topics: [
      [405, '会计分录随堂练', 0],
      [403, '资金时间价值答疑', 1],
      [402, '经济法口诀课', 1],
      [405, '长期股权投资入门', 0],
    ],
  },
  {
    tab: '管英',
    starts: [8.5, 14, 19],
    topics: [
      [201, '排列组合：先分类再分步', 0],
      [204, '分析推理：一张表做五道题', 1],
      [206, '阅读理解：主旨题的定位', 0],
      [202, '条件充分性判断真题课', 1],
      [205, '论说文审题立意', 0],
      [203, '形式逻辑易错点串讲', 1],
    ],
  },
  {
    tab: '复试',
    starts: [15, 20.5],
    topics: [
      [302, '三分钟自我介绍怎么说', 0],
      [301, '本量利分析高频考题', 1],
      [303, '英语口语：听不懂时怎么办', 0],
      [302, '无领导小组讨论演练', 1],
    ],
  },
];

const minutes = 90;
/** The recording is published two hours after the class. */
const publishedAfter = 120 * 60_000;
/** The room is created three days before the class. */
const roomsAhead = 3 * 24 * 3600_000;

const dayNumber = (day: Date) => Math.floor(atTime(day, 12).getTime() / 86_400_000);

export function liveClassesOf(day: Date, tab: string, now: Date): LiveClass[] {
  const which = timetables.findIndex((timetable) => timetable.tab === tab);
  const { starts = [], topics = [] } = timetables[which] ?? {};
  return starts.flatMap((hour, slot) => {
    const number = dayNumber(day) * starts.length + slot;
    const [courseId, name, ifFree] = topics[number % topics.length] ?? [0, '', 0];
    const course = courseById(courseId);
    if (!course) return [];
    const start = atTime(day, 0, hour * 60);
    const end = new Date(start.getTime() + minutes * 60_000);
    const id = number * timetables.length + which;
    return {
      id,
      courseId,
      name,
      courseType: course.courseType,
      teacher: course.teacherInfo[0]?.tchName ?? '',
      videoImg: course.courseImg,
      courseTag: course.courseTag,
      startTime: TimertoDate2(start.getTime()),
      endTime: timeText(end),
      ifFree,
      courseRoom: {
        roomId: `room-${id}`,
        sessionId: now.getTime() - end.getTime() > publishedAfter ? `${id}` : '',
        stuCode: start.getTime() - now.getTime() < roomsAhead ? `qrv${id}` : '',
      },
      peopleNum: 200 + ((id * 37) % 900),
    };
  });
}

/** Finds the class by its room, whose number contains the timetable and the day. */
export function liveClassIn(roomId: string, now: Date): LiveClass | undefined {
  const id = Number(/^room-(\d{1,8})$/.exec(roomId)?.[1]);
  const timetable = timetables[id % timetables.length];
  if (!timetable) return undefined;
  const day = Math.floor(id / timetables.length / timetable.starts.length);
  return liveClassesOf(new Date(day * 86_400_000), timetable.tab, now).find((live) => live.id === id);
}
