// The permission keys that a staff role can hold. The app opens staff pages by them, and the service admits requests
// by them.

export const permissionKeys = [
  'earlyClockIn',
  'queCheck',
  'examData',
  'courseProcess',
  'examRecord',
  'AIAnswerAuth',
  'correctAuth',
  'jobCheck',
  'jobTransfer',
  'jobPay',
  'vtCorrect',
  'jobCorrect',
  'jobSimpleOrder',
  'jobOrder',
  'jobSpecifyTch',
  'jobLook',
  'guessScoreData',
  'fsQueCheck',
  'userData',
  'studyData',
  'onlineChat',
] as const;

export type PermissionKey = (typeof permissionKeys)[number];

export const isAdministrator = (userType: number): boolean => userType === 1 || userType === 2;
