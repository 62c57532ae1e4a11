// The requests with which staff list, correct and delete the students' score estimates.
import { readPage } from '@/api/pages';
import { flag, listOf, record, shape, text, withRest } from '@/api/read';
import { systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { readEstimate, type Estimate } from '@/features/staff/estimate';

const system = service(systemUrl);

/** What staff can change in an estimate. */
export const readCorrection = shape({ school: text, speciality: text, remark: text });
export type Correction = ReturnType<typeof readCorrection>;

type Filter = Pick<Estimate, 'userOpenid' | 'school' | 'speciality'>;

export async function fetchEstimates(page: number, filter: Filter) {
  const body = Object.values(filter).some(Boolean) ? filter : {};
  return readPage(
    await system.post(`/api/school/examGuessScore/pageItems/${page}/20`, body),
    withRest(readEstimate),
  );
}

export const fetchSchools = async (school: string) =>
  listOf((found) => text(record(found).school))(
    await system.get('/api/school/details/listBySchool', { school }),
  );

/** A changed remark is added to the history once the change has succeeded. A failure there is only logged. */
export async function changeEstimate(before: Estimate, edited: Correction): Promise<void> {
  const owner = currentOwner();
  await system.put(
    '/api/school/examGuessScore/updateById',
    { ...before, ...edited, handleOpenid: owner },
    { owner, accepts: flag },
  );
  if (edited.remark === before.remark) return;
  system
    .post(
      '/api/school/guessOperateHistory/add',
      { userOpenid: owner, guessId: before.id, remark: edited.remark },
      { owner },
    )
    .catch(() => console.info('The remark was not added to the history.'));
}

export const removeEstimate = ({ id, version }: Estimate) =>
  system.delete(`/api/school/examGuessScore/removeById/${id}`, { version }, { accepts: flag });
