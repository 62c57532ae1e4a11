// Stores a student's answers to the exercises of lessons. Once an exercise is handed in, nothing replaces it.
import { finite, list, number, record, text, type Json } from '@/api/read';
import { calls, refuse, refuseForGood, versioned, type Call } from '../call';
import { writingBank, type Question } from '../exam/banks/banks';
import { keepAnswers } from '../exam/practice/keepAnswers';
import { answerText } from '../exam/reexamine/reexamineBanks';
import { secondsOfAnswer } from '../limits';
import { kind, type Stored } from '../records';
import { lessonsOf, type PlacedLesson, type Position } from '../catalogue/courses/catalogues';
import type { Course } from '../catalogue/courses/courses';
import { exerciseOf } from '../catalogue/courses/exercises';
import { isAt, sentPosition, studiedCourse } from './watching';

interface LessonExercise extends Stored, Position {
  userOpenid: string;
  courseId: number;
  /** 1: handed in; 0: a draft. */
  isCorrect: number;
  exerciseRecord: Json;
}

type Lesson = Omit<LessonExercise, 'id' | 'isCorrect' | 'exerciseRecord'>;

/** The sample student has begun the exercise of the lesson that was watched to its end. */
function samples(): LessonExercise[] {
  const userAns = exerciseOf(201, '整除与余数')
    .slice(0, 1)
    .map(({ id, queType, subject, rightAnswer }) => {
      return { userAnswer: rightAnswer, score: 3, queId: id, queType, subject, rightAnswer };
    });
  const lesson = { userOpenid: 'qrv100001', courseId: 201, oneMulu: 0, twoMulu: 0, threeMulu: 0 };
  return [{ id: 1, ...lesson, isCorrect: 0, exerciseRecord: { isCorrect: 0, userAns } }];
}

export const lessonExercises = kind<LessonExercise>('lessonExercise', samples, ['userOpenid']);

/** Gives what the classroom shows of a lesson's exercise: its questions, and the newest record. */
export function exercisesIn(call: Call, userOpenid: string, { id: courseId }: Course) {
  const kept = call.records(lessonExercises).where({ userOpenid, courseId });
  return (placed: PlacedLesson) => {
    const queList = exerciseOf(courseId, placed.lesson.name).map(({ id, queType }) => ({
      queId: id,
      queType,
    }));
    if (queList.length === 0) return {};
    const record = kept.find(isAt(placed));
    return { exerciseList: { queList }, exerciseRecord: record ? versioned(record.exerciseRecord) : null };
  };
}

const entriesOf = ({ userAns }: Json) => list(userAns).map(record);

const answersAll = (questions: Question[], exerciseRecord: Json) =>
  entriesOf(exerciseRecord)
    .map(({ queId }) => number(queId))
    .join() === questions.map(({ id }) => id).join();

/**
 * The app reports only the total time, such as "03分07秒". If that has run on while the phone was put aside, the app reports
 * the study time beside it. Of essays, only the time counts.
 */
function countAnswers(call: Call, questions: Question[], exerciseRecord: Json): void {
  const { useTime, studySeconds } = record(exerciseRecord.answerResult);
  const [minutes, rest] = text(useTime).split(/分|秒/);
  const total = finite(studySeconds) ?? 60 * number(minutes) + number(rest);
  const entries = entriesOf(exerciseRecord);
  const given = questions.map((question, place) => ({
    question,
    letter: answerText(entries[place]?.userAnswer),
    seconds: secondsOfAnswer(total, questions.length, place),
  }));
  const isEssay = ({ question }: (typeof given)[number]) => question.subject === writingBank.name;
  const counted = given.filter((one) => !isEssay(one));
  keepAnswers(call, counted, undefined, { isToldAgain: true, open: given.filter(isEssay) });
}

/** Stores the sent answers in place of the lesson's draft. */
function keep(call: Call, lesson: Lesson, isCorrect: 0 | 1): LessonExercise {
  const records = call.records(lessonExercises);
  const draft = records.find({ ...lesson, isCorrect: 0 });
  if (draft) records.remove(draft.id);
  return records.add({
    ...lesson,
    isCorrect,
    exerciseRecord: { ...call.record('exerciseRecord'), isCorrect },
  });
}

function addExercise(call: Call): LessonExercise {
  const userOpenid = call.owner();
  const course = studiedCourse(call);
  const position = sentPosition(call);
  const questions = exerciseOf(
    course.id,
    lessonsOf(course, call.now).find(isAt(position))?.lesson.name ?? '',
  );
  if (questions.length === 0) refuse('该课时没有课后练习', 404);

  const lesson = { userOpenid, courseId: course.id, ...position };
  const handedIn = call.records(lessonExercises).find({ ...lesson, isCorrect: 1 });
  const sent = call.record('exerciseRecord');
  // A phone that has other answers must know that they are not stored.
  const refuseHandedIn = () =>
    refuseForGood('这节课的练习已在别处提交，本机的答案没有包括在内', { stored: handedIn });
  if (sent.isCorrect !== 1) {
    if (handedIn) refuseHandedIn();
    const draft = call.records(lessonExercises).find(lesson);
    if (draft) call.refuseOutdated(versioned(draft.exerciseRecord));
    return keep(call, lesson, 0);
  }
  return call.once(() => {
    if (handedIn && answersAll(questions, handedIn.exerciseRecord)) refuseHandedIn();
    if (!answersAll(questions, sent)) refuseForGood('练习题目已更新，请返回后重新进入');
    countAnswers(call, questions, sent);
    return keep(call, lesson, 1);
  });
}

export default calls({ 'POST /api/teach/userLookCourseDetail/addExercise': addExercise });
