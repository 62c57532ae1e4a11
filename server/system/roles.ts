// What each kind of staff may open in the back office.
import { calls } from '../call';

const correcting = ['jobCorrect', 'jobSimpleOrder', 'jobOrder', 'jobTransfer', 'jobPay', 'vtCorrect'];
const teaching = ['earlyClockIn', 'queCheck', 'fsQueCheck', 'examData', 'studyData', 'onlineChat'];
const managing = [
  'courseProcess',
  'examRecord',
  'AIAnswerAuth',
  'correctAuth',
  'jobCheck',
  'jobSpecifyTch',
  'jobLook',
  'guessScoreData',
  'userData',
];

/** A role's id is the `userType` of its accounts. */
const roles = [
  { id: 1, name: '超级管理员', appAuth: [...correcting, ...teaching, ...managing] },
  { id: 2, name: '管理员', appAuth: [...correcting, ...teaching, ...managing] },
  { id: 3, name: '教师', appAuth: [...correcting, ...teaching] },
  { id: 4, name: '学生', appAuth: [] },
];

export default calls({
  'GET /api/system/role/getById/:userType': (call) => {
    if (call.number('userType') !== call.account.userType) call.staff();
    return roles.find(({ id }) => id === call.number('userType'));
  },
});
