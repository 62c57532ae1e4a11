// Who answered the most questions and who studied the longest, today and in the last seven days.
import { from, listOf, number, shape, text } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { formatTime2 } from '@/utils/dateUtils';

const exam = service(examUrl);

export type Period = 'today' | 'sevenDay';
export type Measure = 'queNum' | 'learnTime';

const paths = { today: 'rankTodayLearnTimeOrQueNum', sevenDay: 'rank7DaysLearnTimeOrQueNum' };
const types = { learnTime: 1, queNum: 2 };
const fields = {
  today: { learnTime: 'learnTime', queNum: 'queNum' },
  sevenDay: { learnTime: 'sevenDaysLearnTime', queNum: 'sevenDaysQueNum' },
};

const readRanked = (valueField: string) =>
  shape({
    userOpenid: text,
    nickName: text,
    /** The place on the board; only the asking student's own is meant to be read. */
    rank: number,
    /** Questions or minutes. */
    value: from(valueField, number),
  });

/** Where there is nothing to rank, these words stand in place of the list. */
const isRanking = (data: unknown) => Array.isArray(data) || data === '当天不存在';

/** The student's own entry first, if there is one, then the board in its order. */
export async function loadRanking(measure: Measure, period: Period, userOpenid: string) {
  const asked = {
    userOpenid,
    type: types[measure],
    ...(period === 'today' && { studyDate: formatTime2(new Date()) }),
  };
  const data = await exam.get(`/api/exam/studyRecord/${paths[period]}`, asked, { accepts: isRanking });
  return listOf(readRanked(fields[period][measure]))(data);
}
