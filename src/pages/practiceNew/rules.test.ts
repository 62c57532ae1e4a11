/*
 * Checks the rules behind the practice tab on plain values, without opening a page: where a
 * student starts, which subject and chapter come next, and what a practice asks for. The small
 * builders make chapters and trees, and each test changes just the values that decide its case.
 */
import { describe, expect, it } from 'vitest';
import { chapterToContinue, progressText, queinfoOf, withOpened, type ChapterTree } from './chapterTree';
import { studyRecord } from './studyRecord';
import { practisedSubject, setSubjectList, startingCategory, type Category } from './subjects';

const subjectNamed = (selType: Category, name: string) => {
  const found = setSubjectList(selType).find((subject) => subject.name === name);
  if (!found) throw new Error(`${selType} has no ${name}.`);
  return found;
};

const chapter = (name: string, queNo: number, t = 0) => ({
  chapter: name,
  queNo,
  quenum: 20,
  rate: 3.5,
  t,
  context: [],
});

const tree = (of = subjectNamed('考研初试', '管综逻辑')): ChapterTree => ({
  of,
  queTypeId: 32,
  questList: [chapter('形式逻辑', 25), chapter('论证逻辑', 20), chapter('综合推理', 20)],
  newAnswer: null,
});

it.each([
  ['中级会计', '2026-01-01', '中级会计'],
  ['税务师', '2026-07-01', '税务师'],
  ['MPAcc', '2026-12-30', '考研初试'],
  ['MPAcc', '2026-12-31', '考研复试'],
  ['', '2027-01-01', '考研复试'],
  ['', '2028-02-29', '考研复试'],
  ['考研初试', '2027-03-30', '考研复试'],
  ['', '2027-03-31', '考研初试'],
])('starts a student of "%s" on %s in %s', (specialty, day, category) => {
  // Half past midnight in China is still the day before in UTC. The 31st of December would count
  // as the 30th, and give 考研初试, if the date were not read in Chinese time.
  expect(startingCategory(specialty, new Date(`${day}T00:30+08:00`))).toBe(category);
});

it.each([
  ['考研初试', '管综数学', '逻辑', '管综逻辑'],
  ['考研初试', '管综逻辑', '数学', '管综数学'],
  ['考研初试', '经综数学', '数学', '经综数学'],
  ['考研复试', '财务会计', '审计', '审计'],
  ['考研复试', '财务会计', undefined, '财务会计'],
] as const)('%s, %s: a practice of %s was one of %s', (selType, shown, practised, name) => {
  // 管综数学 and 经综数学 share the service's name 数学. With 管综逻辑 on screen the first of them in the list
  // is found, while 经综数学 is found as the subject shown. An undefined name matches nothing and
  // keeps the subject.
  expect(practisedSubject(subjectNamed(selType, shown), practised).name).toBe(name);
});

describe('a practice', () => {
  const queSet = { type: '高频考点', num: 15 } as const;

  it('is told which questions of the initial exam are wanted', () => {
    expect(queinfoOf(tree(subjectNamed('考研初试', '经综数学')), chapter('函数', 0), queSet)).toEqual({
      courseType: '396经济类联考',
      subject: '数学',
      brushType: '高频考点',
      chapter: '函数',
      section: '',
      queTypeId: 32,
      pageSize: 15,
      classify: '考研初试',
    });
  });

  it('is told no more than the subject in the other categories', () => {
    const place = { chapter: '审计计划', section: '重要性' };
    // toEqual fails on an extra field with a value, so brushType must stay out although queSet has
    // one.
    expect(queinfoOf(tree(subjectNamed('考研复试', '审计')), place, queSet)).toEqual({
      ...place,
      subject: '审计',
      queTypeId: 32,
      pageSize: 15,
      classify: '考研复试',
    });
  });

  it.each([
    ['the same chapter while it is not finished', chapter('论证逻辑', 19), '论证逻辑'],
    ['the next one after a finished chapter', chapter('形式逻辑', 25), '论证逻辑'],
    ['nowhere after the last one', chapter('综合推理', 20), undefined],
    ['nowhere after a chapter that is no longer there', chapter('旧章节', 20), undefined],
  ])('goes on with %s', (_, last, next) => {
    // The count in newAnswer decides, not the one in the tree: the tree has 论证逻辑 at 20 of 20, but
    // 19 in the last answer still leads back to it.
    const found = chapterToContinue({ ...tree(), newAnswer: { ...last, ifNew: false } });
    expect(found?.chapter).toBe(next);
  });
});

it('never counts more questions than there are', () => {
  expect(progressText(chapter('形式逻辑', 25))).toBe('20/20');
});

it('keeps the chapters open that the student has opened, but takes another subject as it comes', () => {
  const before = { ...tree(), questList: [chapter('形式逻辑', 1, 1)] };
  const opened = ({ questList }: ChapterTree) => questList.map(({ t }) => t);
  expect(opened(withOpened(tree(), before))).toEqual([1, 0, 0]);
  expect(opened(withOpened(tree(subjectNamed('考研初试', '管综数学')), before))).toEqual([0, 0, 0]);
});

it.each([
  [{ learnTime: 45, queNum: 75, queRate: 0.666 }, [0.8, 1, '67']],
  [{ learnTime: null }, [0, 0, '0']],
  [{ learnTime: 6, queNum: 6 }, [0.1, 0.1, undefined]],
])('fills the rings of %j', (day, [learnTimePro, queNumPro, queRatePro]) => {
  // 45 / 60 is 0.75 and is rounded to 0.8, while 75 / 60 is capped at 1. A missing rate gives '0'
  // if no question was answered, but undefined after 6 questions.
  expect(studyRecord(day)).toMatchObject({ learnTimePro, queNumPro, queRatePro });
});
