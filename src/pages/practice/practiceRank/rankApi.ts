// The rankings by answered questions and by study time, for today and for the last seven days.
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
    /** The rank is valid only in the student's own entry. */
    rank: number,
    /** The number of questions, or the minutes. */
    value: from(valueField, number),
  });

/** Without any entries, the service sends this text instead of a list. */
const isRanking = (data: unknown) => Array.isArray(data) || data === '当天不存在';

/** Returns the student's own entry first, if there is one, and then the ranking in its order. */
export async function loadRanking(measure: Measure, period: Period, userOpenid: string) {
  const asked = {
    userOpenid,
    type: types[measure],
    ...(period === 'today' && { studyDate: formatTime2(new Date()) }),
  };
  const data = await exam.get(`/api/exam/studyRecord/${paths[period]}`, asked, { accepts: isRanking });
  return listOf(readRanked(fields[period][measure]))(data);
}
