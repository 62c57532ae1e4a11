// The requests of the credit administration.
import { readPage, type PageResult } from '@/api/pages';
import { flag, maybe, record } from '@/api/read';
import { Refusal } from '@/api/refusal';
import { isNewId } from '@/api/service';
import { currentOwner } from '@/api/user';
import { readCredits, type CreditName, type Credits } from '@/features/essays/credits';
import { essayPath, exam } from '@/features/essays/essayApi';
import { ToDateTime } from '@/utils/dateUtils';

/** The texts of a dialog's four fields. */
export type CreditForm = Record<'userOpenid' | CreditName, string>;

const sentForm = (form: CreditForm) => ({
  userOpenid: form.userOpenid.trim(),
  chineseNum: form.chineseNum.trim() || null,
  englishNum: form.englishNum.trim() || null,
  favourableNum: form.favourableNum.trim() || null,
  handleOpenid: currentOwner(),
});

export const fetchCreditPage = async (page: number): Promise<PageResult<Credits>> =>
  readPage(await exam.get(essayPath('correctUser/page', page, 20)), readCredits);

export const addCreditRecord = (form: CreditForm) =>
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

/** The service refuses a change that was made on an outdated copy, and sends the current record with that refusal. */
export const currentRecordIn = (failure: unknown): Credits | undefined =>
  failure instanceof Refusal ? maybe(readCredits)(record(failure.data).current) : undefined;

export const removeCreditRecord = ({ id }: Credits) =>
  exam.delete(essayPath('correctUser/removeById', id), {}, { accepts: flag });
