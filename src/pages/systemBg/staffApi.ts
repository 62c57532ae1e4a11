// The calls of the back office's home.
import { flag } from '@/api/read';
import { examUrl, systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import type { UserRecord } from '@/api/user';

const exam = service(examUrl);
const system = service(systemUrl);

export const saveAvatar = ({ id, userOpenid }: UserRecord, avatar: string) =>
  system.put('/api/sys/user/updateById', { id, avatar }, { owner: userOpenid, accepts: flag });

/** Students see a teacher's picture from the teacher record, which is separate from the account. */
export const saveTeacherAvatar = ({ userOpenid }: UserRecord, avatar: string) =>
  exam.get('/api/essay/teacher/updateTchAvatarByOpenid', { tchOpenid: userOpenid, avatar });
