import { waiting } from '@/features/essays/job';
import type { Job } from './essayJobs';

/** The correction of a draft that nobody has corrected yet. */
export const uncorrected = { updatedContext: '', apprReview: '', apprScore: 0, corrector: '' };

/** What a job starts with, before the student's form is laid over it. */
export const blankJob: Omit<Job, 'id'> = {
  ...waiting,
  nickName: '',
  userOpenid: '',
  apprType: '',
  sysYear: '',
  sysType: '',
  followTch: '',
  tchName: '',
  tchOpenid: '',
  actualName: '',
  tchCid: '',
  stuCid: '',
  apprTitleImg: '',
  apprContext: '',
  handedIn: '',
  ...uncorrected,
  userRemark: '',
  roborder: 0,
  isPush: 1,
  isOvertime: 1,
  apprUpNum: 1,
  createTime: '',
  upTimestamp: 0,
  annotations: null,
  checkName: '',
  reviewCount: 0,
  lastReview: null,
};
