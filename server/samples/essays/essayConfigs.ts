// What the essay form offers, and who reviews corrections.
import type { EssayConfig } from '../../exam/essays/essayConfig';
import { samplePlans } from '../chat/memberships';

const years = [...Array.from({ length: 15 }, (_, back) => `${2026 - back}年真题`), '其他'];

const form = {
  apprType: ['199旱区通选', '199水区通选', '199北京', '199上海', '199云贵', '396水区', '396旱区', '英语二'],
  apprTypeSimple: ['199管综', '396经综'],
  sysYear: years,
  sysYearSimple: years,
  sysType: ['论证有效性分析', '论说文'],
  sysEng: ['大作文', '小作文'],
  // The app has names of its own for an empty list.
  followTch: [],
  pgUrl: '/exam/essays/manual.pdf',
  kefu: '/static/images/customer_service.png',
};

export const sampleEssayConfigs = (): EssayConfig[] => [
  { id: 1, content: [form] },
  { id: 8, content: [{ limitWithdrawal: true }] },
  { id: 9, content: [{ isShow: true, serviceList: samplePlans }] },
  { id: 10, content: ['qrv100003'] },
];
