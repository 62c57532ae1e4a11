/// <reference types="vite/client" />
/// <reference types="unplugin-icons/types/vue" />

interface ImportMetaEnv {
  readonly VITE_API_HOST?: string;
  readonly VITE_PRIVACY_POLICY_URL?: string;
  readonly VITE_USER_AGREEMENT_URL?: string;
  readonly VITE_ABOUT_US_URL?: string;
  readonly VITE_REGISTRATION_NUMBER?: string;
  readonly VITE_CUSTOMER_SERVICE_CORP_ID?: string;
  readonly VITE_CUSTOMER_SERVICE_URL?: string;
  readonly VITE_CUSTOMER_SERVICE_PICTURE?: string;
  readonly VITE_APPLE_REFUND_URL?: string;
  readonly VITE_MINI_PROGRAM_ID?: string;
  readonly VITE_STUDY_GROUP_PATH?: string;
  readonly VITE_OFFICIAL_ACCOUNT?: string;
  readonly VITE_WEB_PLAYER_URL?: string;
  readonly VITE_UPDATE_HOST?: string;
  readonly VITE_INTERVIEW_MINI_PROGRAM_ID?: string;
  readonly VITE_MINI_PROGRAM_PICTURE?: string;
  readonly VITE_ADVERTISING_PICTURE?: string;
  readonly VITE_RECOGNITION_ORIGIN?: string;
  readonly VITE_RECOGNITION_KEY?: string;
  readonly VITE_RECOGNITION_SECRET?: string;
  readonly VITE_GRADING_ORIGIN?: string;
  readonly VITE_GRADING_APP_ID?: string;
  readonly VITE_GRADING_KEY?: string;
  readonly VITE_GRADING_SECRET?: string;
  readonly VITE_ANSWER_ORIGIN?: string;
  readonly VITE_MATH_ASSISTANT_ORIGIN?: string;
  readonly VITE_LOGO_PICTURE?: string;
  readonly VITE_MEMBERSHIP_PICTURE?: string;
  readonly VITE_SPLICE_PICTURE?: string;
  readonly VITE_SPLICE_EXAMPLE_PICTURE?: string;
  readonly VITE_SUPERVISOR_PACKAGE_ID?: string;
  readonly VITE_SUPERVISOR_INTRO_PICTURE?: string;
  readonly VITE_HIDDEN_GRAPH_CHAPTER?: string;
  readonly VITE_WISH_WALL_PICTURE?: string;
  readonly VITE_INTERVIEW_PICTURE?: string;
  readonly VITE_INTERVIEW_PRODUCT_PATH?: string;
  readonly VITE_INTERVIEW_STEP_PICTURE?: string;
  readonly VITE_MATERIALS_PICTURE?: string;
  readonly VITE_COURSE_INTRO_PICTURE?: string;
  readonly VITE_VIDEO_COVER_PICTURE?: string;
  readonly VITE_CUSTOM_TASK_ICON?: string;
  readonly VITE_PLAN_SHEET_BASE?: string;
  readonly VITE_ESSAY_EXAMPLE_PICTURE?: string;
  readonly VITE_EXAM_RANK_PICTURE?: string;
}

/** The route of a declared page. The type is global because all layers name pages, but none may import `routes.ts`. */
type PageRoute = import('./routes').PageRoute;

/** The address of a declared page, with or without arguments. */
type PageUrl = PageRoute | `${PageRoute}?${string}`;

/** For tools that read TypeScript alone (ESLint); vue-tsc knows each component's real type. */
declare module '*.vue' {
  import type { DefineComponent } from 'vue';
  const component: DefineComponent;
  export default component;
}
