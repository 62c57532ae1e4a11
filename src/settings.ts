// Every address, account id and key that a deployment sets. All come from the environment at build time (names begin
// with VITE_, see docs/deployment.md); the values here serve a run on one machine.

const environment = import.meta.env;

/** The API is reached over HTTPS on port 21000, unless the setting is a whole origin. */
export function originOf(apiHost: string): string {
  if (apiHost === '') return '';
  return apiHost.includes('://') ? new URL(apiHost).origin : `https://${apiHost}:21000`;
}

export const settings = {
  /** Where the back end is; empty: where the app itself came from. */
  apiOrigin: originOf(environment.VITE_API_HOST ?? ''),
  /** Web addresses that the app opens in its web view. */
  privacyPolicyUrl: environment.VITE_PRIVACY_POLICY_URL ?? '/static/web/privacy.html',
  userAgreementUrl: environment.VITE_USER_AGREEMENT_URL ?? '/static/web/agreement.html',
  aboutUsUrl: environment.VITE_ABOUT_US_URL ?? '/static/web/about.html',
  /** The root of the web site that has the web player, without a "/" at its end. */
  webPlayerUrl: environment.VITE_WEB_PLAYER_URL ?? '/static/web/player',
  /** The host, besides the app's own, from which an update may be downloaded over HTTPS: "download.example.com". */
  updateHost: environment.VITE_UPDATE_HOST ?? '',
  /** The web site's registration number, at the foot of the settings. */
  registrationNumber: environment.VITE_REGISTRATION_NUMBER ?? 'ICP备案号：本地运行，无需备案',
  /** The customer-service chat: corporate id and service link. */
  customerServiceCorpId: environment.VITE_CUSTOMER_SERVICE_CORP_ID ?? '',
  customerServiceUrl: environment.VITE_CUSTOMER_SERVICE_URL ?? '',
  /** Shown when the chat can't be opened. */
  customerServicePicture: environment.VITE_CUSTOMER_SERVICE_PICTURE ?? '/static/images/customer_service.png',
  /** The page on which Apple takes refund requests for in-app purchases. */
  appleRefundUrl: environment.VITE_APPLE_REFUND_URL ?? 'https://reportaproblem.apple.com',
  /** The name that the official account is found by in WeChat. */
  officialAccount: environment.VITE_OFFICIAL_ACCOUNT ?? 'Quorvi考研',
  /** WeChat account ids of the mini programs. */
  miniProgramId: environment.VITE_MINI_PROGRAM_ID ?? 'gh_main',
  /** The study group's page in it. */
  studyGroupPath: environment.VITE_STUDY_GROUP_PATH ?? '/pages/index/index',
  interviewMiniProgramId: environment.VITE_INTERVIEW_MINI_PROGRAM_ID ?? 'gh_interview',
  /** Shown when a mini program can't be opened. */
  miniProgramPicture: environment.VITE_MINI_PROGRAM_PICTURE ?? '/static/images/mini_program.png',
  /** The service that turns speech and pictures into text; empty: the local service, which asks for this account. */
  recognitionOrigin: environment.VITE_RECOGNITION_ORIGIN ?? '',
  recognitionAccount: {
    key: environment.VITE_RECOGNITION_KEY ?? 'local',
    secret: environment.VITE_RECOGNITION_SECRET ?? 'local',
  },
  /** The language model that grades essays; empty: the local service, which asks for this account. */
  gradingOrigin: environment.VITE_GRADING_ORIGIN ?? '',
  gradingAccount: {
    appId: environment.VITE_GRADING_APP_ID ?? 'local',
    key: environment.VITE_GRADING_KEY ?? 'local',
    secret: environment.VITE_GRADING_SECRET ?? 'local',
  },
  /** The banner above a mock exam's ranking. */
  examRankPicture: environment.VITE_EXAM_RANK_PICTURE ?? '/static/images/exam_rank.svg',
  /** The hosts of the AI that answers photographed questions and of the older math assistant; empty: the local service. */
  answerOrigin: environment.VITE_ANSWER_ORIGIN ?? '',
  mathAssistantOrigin: environment.VITE_MATH_ASSISTANT_ORIGIN ?? '',
  /** The picture that the cropping page can splice below a question, and the question in its example. */
  splicePicture: environment.VITE_SPLICE_PICTURE ?? '/static/images/splice.png',
  spliceExamplePicture: environment.VITE_SPLICE_EXAMPLE_PICTURE ?? '/static/images/splice_example.svg',
  /** The app's logo, which a membership order shows, and the picture that introduces the membership. */
  logoPicture: environment.VITE_LOGO_PICTURE ?? '/static/images/icon.svg',
  membershipPicture: environment.VITE_MEMBERSHIP_PICTURE ?? '/static/images/membership.svg',
  /** The picture on the essay tab that opens the example job. */
  essayExamplePicture: environment.VITE_ESSAY_EXAMPLE_PICTURE ?? '/static/images/essay_example.svg',
  /** The icon that is stored with a planner task which the student wrote herself. */
  customTaskIcon: environment.VITE_CUSTOM_TASK_ICON ?? '/static/images/task.svg',
  /** The address to which the key of an exported plan is appended. It ends with "/", and may be relative to the API. */
  planSheetBase: environment.VITE_PLAN_SHEET_BASE ?? '/plan/sheets/',
  /** The wish wall's header, its advertisement for the mock interview, and that product's page in the mini program. */
  wishWallPicture: environment.VITE_WISH_WALL_PICTURE ?? '/static/images/wish_wall.svg',
  interviewPicture: environment.VITE_INTERVIEW_PICTURE ?? '/static/images/interview.svg',
  interviewProductPath: environment.VITE_INTERVIEW_PRODUCT_PATH ?? '/pages/product/product?id=1',
  /** The pictures of the five built-in interview steps. "#" stands for the number of the step. */
  interviewStepPicture: environment.VITE_INTERVIEW_STEP_PICTURE ?? '/static/sample/interview-#.svg',
  /** The pictures of the materials page and of the course introduction. */
  materialsPicture: environment.VITE_MATERIALS_PICTURE ?? '/static/images/materials.svg',
  courseIntroPicture: environment.VITE_COURSE_INTRO_PICTURE ?? '/static/images/course_intro.svg',
  /** The course package that the study supervisor recommends until the service names another. */
  supervisorPackageId: environment.VITE_SUPERVISOR_PACKAGE_ID ?? '155',
  /** The long picture that introduces the study supervisor. */
  supervisorIntroPicture: environment.VITE_SUPERVISOR_INTRO_PICTURE ?? '/static/images/supervisor_intro.svg',
  /** The title of a chapter that the knowledge graph leaves out. */
  hiddenGraphChapter: environment.VITE_HIDDEN_GRAPH_CHAPTER ?? '习题精讲',
  /** The cover of a question's explanation video. */
  videoCoverPicture: environment.VITE_VIDEO_COVER_PICTURE ?? '/static/images/video_cover.svg',
  /** Stands in the home tab's advertising space until the service names another. */
  advertisingPicture: environment.VITE_ADVERTISING_PICTURE ?? '/static/images/advertising.svg',
};
