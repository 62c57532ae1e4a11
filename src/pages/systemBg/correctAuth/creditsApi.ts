// The requests of the credit administration.
import type { Attempt } from '@/api/attempt';
import { readPage, type PageResult } from '@/api/pages';
import { flag, number, shape, text } from '@/api/read';
import { isNewId } from '@/api/service';
import { currentOwner } from '@/api/user';
import { readCredits, type Credits } from '@/features/essays/credits';
import { essayPath, exam } from '@/features/essays/essayApi';
import { ToDateTime } from '@/utils/dateUtils';

/** The texts of a dialog's four fields. */
export const readCreditForm = shape({
  userOpenid: text,
  chineseNum: text,
  englishNum: text,
  favourableNum: text,
});
export type CreditForm = ReturnType<typeof readCreditForm>;

/** An empty count is sent as null. */
const sentForm = (form: CreditForm) => ({
  ...form,
  chineseNum: form.chineseNum || null,
  englishNum: form.englishNum || null,
  favourableNum: form.favourableNum || null,
  handleOpenid: currentOwner(),
});

export const fetchCreditPage = async (page: number): Promise<PageResult<Credits>> =>
  readPage(await exam.get(essayPath('correctUser/page', page, 20)), readCredits);

export const addCreditRecord = (form: CreditForm & Attempt) =>
  exam.post(
    essayPath('correctUser/add'),
    { ...sentForm(form), correctType: 1 },
    { owner: currentOwner(), accepts: isNewId },
  );

export const changeCreditRecord = (loaded: Credits, form: CreditForm) =>
  exam.post(
    essayPath('correctUser/updateRecordById'),
    { ...loaded, ...sentForm(form), updateTime: ToDateTime() },
    { accepts: flag },
  );

const readVersioned = shape({ id: number, version: text });

export const removeCreditRecord = (loaded: Credits) => {
  const { id, version } = readVersioned(loaded);
  return exam.delete(essayPath('correctUser/removeById', id), { version }, { accepts: flag });
};
