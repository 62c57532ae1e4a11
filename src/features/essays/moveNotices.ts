// The notices that tell the next person that a job has come to them. The message centre recognises them by their titles.
import { typeNames, type EssayJob, type JobType } from './job';

export interface JobNotice {
  /** 7 essay job, 8 job transfer. */
  type: 7 | 8;
  msgTitle: string;
  msg: string;
  /** The route that a tap on the notice opens. */
  toPage: string;
}

export type HandInWords = '上传了新的' | '重新上传了';

const desk = '/pages/systemBg/myCorrect/myCorrect';

export const handedInNotice = (
  job: Pick<EssayJob, 'nickName' | 'apprType'>,
  how: HandInWords,
): JobNotice => ({
  type: 7,
  msgTitle: '作业通知',
  msg: `${job.nickName}${how}${job.apprType}精批作业，请尽快到后台批改`,
  toPage: desk,
});

export const finishedNotice = (type: JobType, job: Pick<EssayJob, 'id'>): JobNotice => ({
  type: 7,
  msgTitle: '作业批改完成通知',
  msg: `【${typeNames[type]}】作业ID为${job.id}的作业已批改完成，请及时审核！`,
  toPage: '/pages/systemBg/checkCorrect/checkCorrect',
});

export const rejectedNotice = (type: JobType, job: Pick<EssayJob, 'id'>): JobNotice => ({
  type: 7,
  msgTitle: '作业审核通知',
  msg: `【${typeNames[type]}】作业ID为${job.id}的作业未通过审核，请尽快到后台重新批改`,
  toPage: desk,
});

export const passedNotice = (type: JobType, job: Pick<EssayJob, 'apprType'>): JobNotice => ({
  type: 7,
  msgTitle: '作业通知',
  msg: `您的${type === 'fine' ? job.apprType : ''}【${typeNames[type]}】作业已批改完成，请到App的“批改记录”中查看`,
  toPage: '/pages/essayCorrect/lookJobs/lookJobs',
});
