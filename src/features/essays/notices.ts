// The notices that tell the next person that a job has come to them. The message centre recognises them by their titles.
import { text } from '@/api/read';
import { systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { fetchEssayConfig } from './essayApi';
import { holderOf, typeNames, type EssayJob, type JobType } from './job';

export interface MessageCenterPush {
  userOpenids: string[];
  msgTitle: string;
  msg: string;
  /** 7 essay job, 8 job transfer. */
  type: 7 | 8;
  /** The route that a tap on the notice opens. */
  toPage: string;
}

const desk = '/pages/systemBg/myCorrect/myCorrect';

const logFailure = (failure: unknown) => console.info('A notice was not sent.', String(failure));

/** Never rejects, because the action that a notice reports stands without it. */
export async function notify(push: MessageCenterPush): Promise<void> {
  const userOpenids = push.userOpenids.filter(Boolean);
  if (userOpenids.length === 0) return;
  await service(systemUrl)
    .post('/api/system/msgCenter/pushAndSaveMsgCenter', { ...push, userOpenids, toPageType: 2 })
    .catch(logFailure);
}

export const notifyHandedIn = (
  job: Pick<EssayJob, 'tchOpenid' | 'nickName' | 'apprType'>,
  how: '上传了新的' | '重新上传了',
) =>
  notify({
    userOpenids: [holderOf(job)],
    msgTitle: '作业通知',
    msg: `${job.nickName}${how}${job.apprType}精批作业，请尽快到后台批改`,
    type: 7,
    toPage: desk,
  });

export async function notifyFinished(type: JobType, job: EssayJob): Promise<void> {
  const reviewers = await fetchEssayConfig(10).catch(logFailure);
  await notify({
    userOpenids: reviewers?.map(text) ?? [],
    msgTitle: '作业批改完成通知',
    msg: `【${typeNames[type]}】作业ID为${job.id}的作业已批改完成，请及时审核！`,
    type: 7,
    toPage: '/pages/systemBg/checkCorrect/checkCorrect',
  });
}

export const notifyRejected = (type: JobType, job: EssayJob) =>
  notify({
    userOpenids: [holderOf(job)],
    msgTitle: '作业审核通知',
    msg: `【${typeNames[type]}】作业ID为${job.id}的作业未通过审核，请尽快到后台重新批改`,
    type: 7,
    toPage: desk,
  });

export const notifyPassed = (type: JobType, job: EssayJob) =>
  notify({
    userOpenids: [job.userOpenid],
    msgTitle: '作业通知',
    msg: `您的${type === 'fine' ? job.apprType : ''}【${typeNames[type]}】作业已批改完成，请到App的“批改记录”中查看`,
    type: 7,
    toPage: '/pages/essayCorrect/lookJobs/lookJobs',
  });
