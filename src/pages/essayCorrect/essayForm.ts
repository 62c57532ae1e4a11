// The rules of the form on the essay tab: what each row offers, what must be filled in, and what is sent.
import { flag, listOf, shape, text } from '@/api/read';
import { readPhoto } from '@/components/photos/photos';
import { creditFor, type CreditCounts } from '@/features/essays/credits';
import {
  ENGLISH,
  roborders,
  SYSTEM_ASSIGNED,
  waiting,
  type EssayJob,
  type JobType,
} from '@/features/essays/job';
import { textToMarkup } from '@/features/essays/markup';
import { essayPictures } from '@/utils/pictureMarkup';
import type { EssayFormConfig, TeacherQuery } from './studentApi';

/** A choice that was not made yet is empty. Reading nothing gives the blank form. */
export const readForm = shape({
  mode: (value): JobType => (value === 'simple' ? 'simple' : 'fine'),
  apprType: text,
  sysYear: text,
  sysType: text,
  followTch: text,
  /** The name that is typed when `followTch` is "其他". */
  otherFollowTch: text,
  tchName: text,
  tchOpenid: text,
  /** Whether another teacher may correct the job when the chosen one is busy. */
  consent: (value) => flag(value ?? true),
  essay: text,
  remark: text,
  photos: listOf(readPhoto),
});
export type EssayForm = ReturnType<typeof readForm>;

export const OTHER = '其他';
const builtInFollowTeachers = ['卢岘', '谭舒'];

export const consentText = '如遇所选老师较为繁忙，批改时长可能会超过24小时，本人同意该订单由其他老师进行批改';

export const pickerTitles = {
  apprType: '选择类型',
  sysYear: '系统提供题目年份',
  sysType: '系统提供题目类型',
  followTch: '所跟老师',
};
export type PickerName = keyof typeof pickerTitles;

export function choicesOf(
  name: PickerName,
  { mode, apprType }: EssayForm,
  config: EssayFormConfig,
): string[] {
  const followed = config.followTch.length > 0 ? config.followTch : builtInFollowTeachers;
  return {
    apprType: mode === 'fine' ? config.apprType : config.apprTypeSimple,
    sysYear: mode === 'fine' ? config.sysYear : config.sysYearSimple,
    sysType: apprType === ENGLISH ? config.sysEng : config.sysType,
    followTch: [...followed.filter((teacher) => teacher !== OTHER), OTHER],
  }[name];
}

export const withChoice = (form: EssayForm, name: PickerName, value: string): EssayForm => ({
  ...form,
  ...(name === 'apprType' && { sysType: '' }),
  ...(name === 'followTch' && value !== OTHER && { otherFollowTch: '' }),
  [name]: value,
});

/** Whether something is chosen that only one of the two modes may offer. */
export const hasChoices = ({ apprType, sysYear, sysType, followTch }: EssayForm): boolean =>
  !!(apprType || sysYear || sysType || followTch);

export const withMode = (form: EssayForm, mode: JobType): EssayForm => ({
  ...form,
  mode,
  apprType: '',
  sysYear: '',
  sysType: '',
  followTch: '',
  otherFollowTch: '',
});

/** The mode for which the student has credits, with fine first. */
export function modeFor({ chineseNum, englishNum, favourableNum }: CreditCounts): JobType | undefined {
  if (chineseNum > 0 || englishNum > 0) return 'fine';
  return favourableNum > 0 ? 'simple' : undefined;
}

/** Which teachers are offered for an essay kind. Most kinds are the exam's number followed by a region. */
export function teacherQueryFor(apprType: string): TeacherQuery {
  const regionType = /^199(旱区|水区)通选$/.exec(apprType)?.[1] ?? '';
  const area = [ENGLISH, '396水区', '396旱区'].includes(apprType) ? apprType : apprType.slice(3);
  return { tchName: '', tchArea: regionType ? '' : area, regionType };
}

/** Why the form cannot be sent. One with a title is shown as a dialog, the others as a toast. */
export interface Objection {
  title?: string;
  content: string;
}

export function missingInput(form: EssayForm): Objection | undefined {
  const isFine = form.mode === 'fine';
  if (isFine && !form.tchOpenid) return { content: '请选择教师' };
  if (!form.apprType || !form.sysYear || !form.sysType)
    return { title: '温馨提示', content: '请将信息填写完整！' };
  if (!isFine && !form.followTch) return { content: '请选择所跟老师' };
  if (!isFine && !followedTeacher(form)) return { content: '请填写所跟老师的名字' };
  if (isFine && !form.essay.trim()) return { content: '请输入文本内容哦~' };
  return form.photos.length === 0 ? { title: '提示', content: '请先上传图片附件！' } : undefined;
}

const creditWords = { chineseNum: '中文', englishNum: '英文', favourableNum: '简批' };

export const noCreditText = ({ mode, apprType }: EssayForm): string =>
  `${creditWords[creditFor(mode, apprType)]}批改次数不够，请先充值`;

const followedTeacher = ({ followTch, otherFollowTch }: EssayForm) =>
  followTch === OTHER ? otherFollowTch.trim() : followTch;

/** The members of the new job that follow from the form. */
export function jobFrom(form: EssayForm): Partial<EssayJob> {
  const { apprType, sysYear, sysType, tchName, tchOpenid } = form;
  const pictures = new Set(form.photos.map(({ url }) => url).filter(Boolean));
  const isFree = form.consent || tchOpenid === SYSTEM_ASSIGNED;
  return {
    apprType,
    sysYear,
    sysType,
    apprTitleImg: essayPictures([...pictures]),
    apprContext: textToMarkup(form.essay),
    userRemark: form.remark,
    isApproved: waiting.isApproved,
    ...(form.mode === 'fine'
      ? { tchName, tchOpenid, roborder: isFree ? roborders.free : roborders.bound }
      : { followTch: followedTeacher(form) }),
  };
}
