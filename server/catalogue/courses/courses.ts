// The school's courses and packages of courses, with their teachers.

type Category = 'MPACC' | 'MEM' | 'MBA-MPA' | '财会证书';

interface Picture {
  url: string;
}

interface Teacher {
  tchName: string;
  tchImg: Picture[];
}

export interface Course {
  id: number;
  name: string;
  courseType: string;
  /** The tab of the home page that lists the course. */
  tab: string;
  courseImg: Picture[];
  courseTag: string[];
  teacherInfo: Teacher[];
  /** The price in yuan. A free course costs 0. */
  price: number;
  /** The price in Apple's store. */
  marketPrice: number;
  peopleNum: number;
}

export interface CoursePackage extends Omit<Course, 'tab'> {
  largeCategories: Category[];
  courseIds: number[];
}

const picture = (name: string): Picture[] => [{ url: `/static/sample/${name}.svg` }];

const teachers = {
  周明远: 'teacher-1',
  顾清和: 'teacher-2',
  沈南乔: 'teacher-3',
  叶知秋: 'teacher-4',
  陆景行: 'teacher-5',
  苏映雪: 'teacher-6',
};
type TeacherName = keyof typeof teachers;

const taughtBy = (names: TeacherName[]): Teacher[] =>
  names.map((tchName) => ({ tchName, tchImg: picture(teachers[tchName]) }));

const covers: Record<string, string> = {
  数学: 'cover-math',
  逻辑: 'cover-logic',
  写作: 'cover-writing',
  英语: 'cover-english',
  复试: 'cover-interview',
  面试: 'cover-interview',
  择校: 'cover-school',
  初级会计: 'cover-accounting',
  中级会计: 'cover-accounting',
  税务师: 'cover-tax',
};
const coverOf = (courseType: string) => picture(covers[courseType] ?? 'cover-system');

type Line = [
  id: number,
  courseType: string,
  name: string,
  teachers: TeacherName[],
  tags: string,
  price: number,
  marketPrice: number,
  peopleNum: number,
];

const describe = ([id, courseType, name, names, tags, price, marketPrice, peopleNum]: Line) => ({
  id,
  name,
  courseType,
  courseImg: coverOf(courseType),
  courseTag: tags.split(' '),
  teacherInfo: taughtBy(names),
  price,
  marketPrice,
  peopleNum,
});

const coursesOf = (tab: string, lines: Line[]): Course[] => lines.map((line) => ({ ...describe(line), tab }));

/** Orders and enrolments refer to these courses, so list a course in `offSale` instead of removing it. */
export const allCourses: Course[] = [
  ...coursesOf('推荐', [
    [101, '优质课', '管综备考第一课：一年怎么安排', ['周明远', '顾清和'], '备考规划 零基础', 0, 0, 5821],
    [102, '数学', '数学公式 21 天打卡', ['周明远'], '每天15分钟 配套练习', 0, 0, 3964],
    [103, '逻辑', '逻辑入门：从生活推理到考场', ['顾清和'], '零基础 8讲视频', 0, 0, 3175],
    [104, '写作', '论证有效性分析：找到那些漏洞', ['沈南乔'], '范文精讲 附模板', 0, 0, 2408],
    [105, '英语', '英语二长难句 30 例', ['叶知秋'], '每句5分钟 附讲义', 0, 0, 2890],
    [106, '择校', '专硕择校直播回放合集', ['陆景行'], '分数线解读 院校对比', 0, 0, 1986],
  ]),
  // The home page has no tab of this name. Students find these courses in the list of free courses and with the search.
  ...coursesOf('福利', [
    [107, '复试', '复试全流程：从出分到拟录取', ['陆景行'], '时间节点 材料清单', 0, 0, 1742],
    [108, '面试', '一分钟自我介绍怎么写', ['陆景行'], '结构示范 常见失误', 0, 0, 1518],
    [109, '系统班', '系统班第一周体验课', ['周明远', '顾清和'], '正课试学 附讲义', 0, 0, 2634],
    [110, '优质课', '在职备考：每天两小时怎么用', ['陆景行'], '在职考生 时间管理', 0, 0, 2215],
    [111, '优质课', '错题复盘三步法', ['周明远'], '学习方法 附表格', 0, 0, 1876],
    [112, '优质课', '记得住的复习节奏', ['叶知秋'], '间隔复习 自测', 0, 0, 1653],
    [113, '优质课', '把一章书记成一页笔记', ['沈南乔'], '笔记方法 示范', 0, 0, 1329],
    [114, '优质课', '真题应该怎么刷', ['顾清和'], '三轮用法 限时训练', 0, 0, 2047],
    [115, '优质课', '模考之后看什么', ['周明远'], '失分分析 调整计划', 0, 0, 1184],
    [116, '优质课', '学不进去的时候', ['沈南乔'], '备考心态 作息', 0, 0, 1461],
    [117, '优质课', '考前一周与考场清单', ['陆景行'], '考前必看 答题卡', 0, 0, 2390],
  ]),
  ...coursesOf('管英', [
    [201, '数学', '管综数学基础班', ['周明远'], '全考点 配套图书', 599, 698, 2643],
    [202, '数学', '管综数学真题精讲', ['周明远'], '近十年真题 逐题讲', 399, 458, 1822],
    [203, '逻辑', '管综逻辑基础班', ['顾清和'], '形式推理 论证推理', 499, 578, 2517],
    [204, '逻辑', '逻辑分析推理专项', ['顾清和'], '表格法 限时训练', 299, 348, 1365],
    [205, '写作', '写作两篇文章一起练', ['沈南乔'], '每周一练 名师点评', 399, 458, 1490],
    [206, '英语', '英语二阅读与翻译', ['叶知秋'], '真题语料 题型精讲', 459, 528, 1733],
  ]),
  ...coursesOf('复试', [
    [301, '复试', '会计专硕复试专业课', ['苏映雪', '陆景行'], '财务会计 管理会计', 899, 1048, 964],
    [302, '面试', '复试面试：从自我介绍到追问', ['陆景行'], '真题演练 录像复盘', 499, 578, 1127],
    [303, '英语', '复试英语口语 50 问', ['叶知秋'], '逐句跟读 高频话题', 199, 228, 873],
  ]),
  ...coursesOf('财会证书', [
    [401, '初级会计', '初级会计实务全程班', ['苏映雪'], '两科连讲 随堂练', 399, 458, 1548],
    [402, '初级会计', '经济法基础速成', ['苏映雪'], '口诀记忆 考点速过', 199, 228, 1206],
    [403, '中级会计', '中级财务管理公式班', ['苏映雪'], '公式推导 例题', 599, 698, 842],
    [404, '税务师', '税法（一）考点串讲', ['苏映雪'], '新政解读 真题', 499, 578, 617],
    [405, '初级会计', '会计分录 100 题', ['苏映雪'], '免费领取 边练边学', 0, 0, 2259],
    [406, '中级会计', '长期股权投资入门', ['苏映雪'], '难点先学 例题', 0, 0, 1307],
    [407, '税务师', '税务师五科怎么搭配', ['苏映雪'], '报考规划 科目特点', 0, 0, 958],
  ]),
];

/** The ids of the courses that nobody can buy or claim any more. Students who have one keep it, with its lessons. */
const offSale: number[] = [];

/** The courses on offer. */
export const courses = allCourses.filter(({ id }) => !offSale.includes(id));

const masters: Category[] = ['MPACC', 'MEM', 'MBA-MPA'];

const packagesFor = (largeCategories: Category[], lines: [courseIds: number[], line: Line][]) =>
  lines.map(([courseIds, line]): CoursePackage => ({ ...describe(line), largeCategories, courseIds }));

/** A package can be changed or removed at any time, because an order stores which courses it has bought. */
export const packages: CoursePackage[] = [
  ...packagesFor(masters, [
    [
      [201, 203, 205, 206],
      [
        155,
        '系统班',
        '管综全程系统班',
        ['周明远', '顾清和', '沈南乔'],
        '四科全程 一次报名',
        1680,
        1948,
        4312,
      ],
    ],
    [
      [202, 204, 205],
      [156, '冲刺班', '真题冲刺班', ['周明远', '顾清和'], '三科真题 限时模考', 899, 1048, 2076],
    ],
    [
      [301, 302, 303],
      [157, '复试班', '复试一站式陪跑', ['陆景行', '叶知秋'], '专业课 面试 口语', 1380, 1598, 1245],
    ],
  ]),
  ...packagesFor(
    ['财会证书'],
    [
      [
        [401, 402],
        [158, '系统班', '初级会计两科通关班', ['苏映雪'], '两科连报 考前押题', 499, 578, 1893],
      ],
    ],
  ),
];

/** Returns the picture for the sales page. It has a text beside the drawing, for which a card has no room. */
export const posterOf = ({ courseImg }: Pick<Course, 'courseImg'>): Picture[] =>
  courseImg.map(({ url }) => ({ url: url.replace('/cover-', '/poster-') }));

export const packagesOf = (category: string) =>
  packages.filter(({ largeCategories }) => largeCategories.some((one) => one === category));

/** Finds a course, also one that is off sale. */
export const courseById = (id: number) => allCourses.find((course) => course.id === id);

/** The courses that the package opens today. */
export const coursesInPackage = ({ courseIds }: CoursePackage): Course[] =>
  courses.filter(({ id }) => courseIds.includes(id));
