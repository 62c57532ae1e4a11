// The options of a practice with the questions of the error book or the collection. It creates no record. Its results
// are sent to the book instead.
import { isRecord, list, number, record, text, type Json } from '@/api/read';
import { CannotOpen } from '@/api/refusal';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { unfinishedPlaces } from '@/questions/bank/practiceDrafts';
import { sessionId } from '@/questions/bank/practiceKit';
import type { Opened } from '@/questions/reexamine/handedIn';
import type { PracticeKind } from '@/questions/reexamine/kinds';
import { courseMarking } from '@/questions/reexamine/marking';
import {
  mergeReexaminePreload,
  reexamineQuestionKey,
  type ReexamineQuestion,
} from '@/questions/reexamine/question';
import { getQueById, reexamineWrite } from '@/questions/reexamine/reexamineApi';
import { callMember, findPage } from '@/shell';
import { libraryEntries } from '../libraryEntries';
import { libraries } from '../libraries';

const exam = service(examUrl);

/** The first questions are loaded with the page. Each later one is loaded when the student gets close to it. */
const firstBatch = 10;

const isNamed = (entry: unknown): entry is Json =>
  isRecord(entry) && text(entry.queId) !== '' && text(entry.queType) !== '';

function recordsOf(asked: Json): Json[] {
  const records = list(asked.records);
  if (records.length === 0 || !records.every(isNamed)) throw new CannotOpen('题目信息缺失，请返回重新选择');
  return records;
}

function libraryOf({ type }: Json) {
  if (type !== 'error' && type !== 'collect') throw new CannotOpen('题目来源异常');
  return libraries[type];
}

/**
 * Unfinished work is restored first, even if the list has changed since. Otherwise the draft is named by its
 * questions, in an order that does not depend on the list.
 */
function place(asked: Json): string[] {
  const book = ['redo', libraryOf(asked).title];
  const questions = recordsOf(asked).map(reexamineQuestionKey).sort();
  return unfinishedPlaces(currentOwner(), book)[0]?.place ?? [...book, questions.join()];
}

async function draw({ asked, user: { userOpenid } }: Opened) {
  const records = recordsOf(asked);
  const queIdList = records.slice(0, firstBatch).map(({ queId, queType }) => ({ queId, queType }));
  const sent = { queIdList, type: asked.type, userOpenid };
  const loaded = await exam.post('/api/exam/queSelectReexamination/getQueByIdList', sent, {
    owner: userOpenid,
  });
  return { questions: mergeReexaminePreload(records, loaded) };
}

const fetchSwipeQuestion = ({ id, queType }: ReexamineQuestion, { asked, user }: Opened) =>
  getQueById({ queId: id, queType, type: asked.type }, user.userOpenid);

/**
 * The session's id and the study time are part of the address, because the body is a list. The id lets the service
 * recognise a repeated hand-in, which would otherwise count the same errors again.
 */
function addBatchErrorQue(body: object, owner: string, asked: Json) {
  const { base, write } = libraryOf(asked);
  const { session, seconds, entries, studied } = record(body);
  const about = `sessionId=${encodeURIComponent(text(session))}&useTime=${number(seconds)}`;
  const timed = list(entries).map((entry) => ({
    ...record(entry),
    studied: record(studied)[text(record(entry).queId)],
  }));
  return reexamineWrite(`${base}/${write}?${about}`, timed, owner);
}

const tell = ({ asked }: Opened) => callMember(findPage(libraryOf(asked).route), 'updatePageList');

export const redo: PracticeKind = {
  argument: 'queinfo',
  marking: courseMarking,
  place,
  draw,
  fetchQuestion: fetchSwipeQuestion,
  body: (work) => ({
    session: sessionId(),
    seconds: work.result.studySeconds,
    entries: libraryEntries(work),
  }),
  submit: addBatchErrorQue,
  tell,
  secondaryAction: 'back',
  showsReportOnce: true,
  discardsOnLeaving: true,
  texts: { submitted: '', notSubmitted: '提交失败，请重试' },
};
