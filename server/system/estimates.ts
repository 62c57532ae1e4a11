// The students' score estimates, which staff look up, correct and delete.
import type { Estimate } from '@/features/staff/estimate';
import { calls, refuse, versioned, type Call } from '../call';
import { searchedOpenid } from '../staff/namedAccount';
import { kind, type Stored } from '../records';
import { schools } from '../catalogue/schools';
import { sampleEstimates } from '../samples/estimates';
import { timeText } from '../time';

/** The rank is not stored, because a change to one estimate moves the others. */
export type StoredEstimate = Omit<Estimate, 'scoreRank' | 'version'>;

interface HistoryEntry extends Stored {
  /** The member of staff who wrote the remark. */
  userOpenid: string;
  guessId: number;
  remark: string;
  createTime: string;
}

const estimates = kind<StoredEstimate>('examGuessScore', sampleEstimates);
export const remarkHistory = kind<HistoryEntry>('guessOperateHistory');

function estimatesForStaff(call: Call) {
  call.staff('guessScoreData');
  return call.records(estimates);
}

/** What staff can change in an estimate, for `refuseOutdated`. */
const corrected = ({ school, speciality, remark }: StoredEstimate) =>
  versioned({ school, speciality, remark });

const namedEstimate = (call: Call, field: string) =>
  estimatesForStaff(call).get(call.number(field)) ?? refuse('记录不存在', 404);

/** Equal scores share a rank. */
function ranked(call: Call, estimate: StoredEstimate): Estimate {
  const { school, speciality, guessScore } = estimate;
  const rivals = call.records(estimates).where({ school, speciality });
  const scoreRank = 1 + rivals.filter((rival) => rival.guessScore > guessScore).length;
  return { ...estimate, ...corrected(estimate), scoreRank };
}

function pageOfEstimates(call: Call) {
  const page = call.page(
    estimatesForStaff(call).where({
      userOpenid: searchedOpenid(call),
      school: call.text('school') || undefined,
      speciality: call.text('speciality') || undefined,
    }),
  );
  return { ...page, records: page.records.map((estimate) => ranked(call, estimate)) };
}

/** Answers the id of the history entry. A remark that is the newest entry already is not recorded twice. */
function noteRemark(call: Call, guessId: number): number {
  const [history, remark] = [call.records(remarkHistory), call.text('remark').trim()];
  const newest = history.find({ guessId });
  if (newest?.remark === remark) return newest.id;
  return history.add({ userOpenid: call.account.userOpenid, guessId, remark, createTime: timeText(call.now) })
    .id;
}

/** Staff find an estimate by its school and its major, so neither may be erased. */
function keptText(call: Call, before: StoredEstimate, field: 'school' | 'speciality', name: string): string {
  return call.text(field).trim() || (before[field] && refuse(`请输入${name}`, 400));
}

function correct(call: Call): true {
  const before = namedEstimate(call, 'id');
  call.refuseOutdated(corrected(before));
  const remark = call.text('remark').trim();
  call.records(estimates).change(before.id, {
    school: keptText(call, before, 'school', '学校'),
    speciality: keptText(call, before, 'speciality', '专业'),
    remark,
    handleOpenid: call.account.userOpenid,
  });
  // The app sends the history entry afterwards, but it may be closed before it can.
  if (remark !== before.remark) noteRemark(call, before.id);
  return true;
}

/** A school that staff have typed into an estimate can be found too. */
function findSchools(call: Call) {
  const typed = estimatesForStaff(call)
    .where()
    .map(({ school }) => school);
  return [...new Set([...schools, ...typed])]
    .filter((school) => school !== '' && school.includes(call.text('school').trim()))
    .map((school) => ({ school }));
}

export default calls({
  'POST /api/school/examGuessScore/pageItems/:page/:size': pageOfEstimates,
  'PUT /api/school/examGuessScore/updateById': correct,
  'DELETE /api/school/examGuessScore/removeById/:id': (call) => {
    const estimate = namedEstimate(call, 'id');
    call.refuseOutdated(corrected(estimate));
    return call.records(estimates).remove(estimate.id);
  },
  'POST /api/school/guessOperateHistory/add': (call) => noteRemark(call, namedEstimate(call, 'guessId').id),
  'GET /api/school/details/listBySchool': findSchools,
});
