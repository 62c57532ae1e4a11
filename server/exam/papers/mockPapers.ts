// Mock exams: which papers there are, and booking the ones that are about to start.
import { calls, refuse, type Call } from '../../call';
import { kind, type Stored } from '../../records';
import { announcedPaper, papersAround, type Paper } from '../../catalogue/exams/papers';
import { timeText } from '../../time';
import { keptPaper } from './keptPapers';

interface Booking extends Stored {
  userOpenid: string;
  paperId: number;
  /** When the phone is reminded, in ms. */
  pushTime: number;
  /** The phone's push id. It is empty when there is no phone to remind. */
  cid: string;
  createTime: string;
}

const bookings = kind<Booking>('examBooking', undefined, ['userOpenid']);

const isPast = ({ ends }: Paper, now: Date) => ends <= now;
const hasStarted = ({ starts }: Paper, now: Date) => starts <= now;

/** The paper that the request names. A paper that has not started is refused. */
export function startedPaper(call: Call): Paper {
  const paper = announcedPaper(call.number('paperId'), call.now) ?? refuse('试卷不存在', 404);
  return hasStarted(paper, call.now) ? keptPaper(call.store, paper) : refuse('考试还没有开始', 403);
}

/** A paper as lists and the exam page show it. The PDF with the analyses is offered once the exam is over. */
export function described(paper: Paper, now: Date) {
  const { questions, starts, ends, ...shown } = paper;
  const print = (name: string) => `/exam/papers/${paper.id}/${name}.pdf`;
  return {
    ...shown,
    endDate: timeText(ends),
    paperPdf: print('paper'),
    ansPdf: isPast(paper, now) ? print('answers') : '',
  };
}

const newestFirst = (one: Paper, other: Paper) => other.starts.getTime() - one.starts.getTime();

/** All papers that the app shows: those that come, those that run, and the last six that have ended. */
export const listedPapers = (now: Date) => papersAround(now, 3);

export const pastPapers = (now: Date) =>
  listedPapers(now)
    .filter((paper) => isPast(paper, now))
    .sort(newestFirst);

function current({ now, number }: Call) {
  const papers = papersAround(now, 0).sort(newestFirst).reverse();
  const show = (those: Paper[], count: number) => those.slice(0, count).map((paper) => described(paper, now));
  return {
    alreadyPapers: show(
      papers.filter((paper) => hasStarted(paper, now)),
      number('alreadyNum'),
    ),
    soonPapers: show(
      papers.filter((paper) => !hasStarted(paper, now)),
      number('soonNum'),
    ),
  };
}

const named = (call: Call) => ({ userOpenid: call.owner(), paperId: call.number('paperId') });

function book(call: Call): true {
  const wanted = named(call);
  const paper = announcedPaper(wanted.paperId, call.now) ?? refuse('试卷不存在', 404);
  if (hasStarted(paper, call.now)) refuse('考试已经开始，可以直接参加', 409);
  const reminder = { pushTime: call.number('pushTime'), cid: call.text('cid') };
  call.records(bookings).put(wanted, { ...wanted, ...reminder, createTime: timeText(call.now) });
  return true;
}

export default calls({
  'GET /api/exam/paper/wechat/getRecPaperByMajor': current,
  'GET /api/exam/paper/wechat/getBefPaperByMajor': ({ now }) =>
    pastPapers(now).map((paper) => described(paper, now)),

  'GET /api/exam/appt/adjApptExam': (call) => call.records(bookings).find(named(call)) !== undefined,
  'POST /api/exam/appt/add': book,
});
