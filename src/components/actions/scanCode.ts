// Reads the QR codes that are printed in the books and shown on the web. They hold JSON, whose `optionType` says what
// the code is for.
import { record, type Json } from '@/api/read';
import { toast } from '@/platform/dialogs';
import { mpaasScan } from '@/platform/scanner';
import { push } from '@/shell';
import { parseJson } from '@/utils/json';
import { pageUrl } from '@/utils/pageUrl';
import { mayUse } from './mayUse';

/**
 * Scans a code and returns its content, which is empty for a foreign code. Returns undefined if nothing was scanned.
 */
export async function scanCode(): Promise<Json | undefined> {
  if (!(await mayScan())) return undefined;
  const { resp_code, resp_result } = await mpaasScan();
  if (resp_code === 11) await toast('扫描失败');
  return resp_code === 1000 ? record(parseJson(resp_result)) : undefined;
}

const mayScan = () =>
  mayUse('camera', {
    title: '相机权限说明',
    content: '便于您使用该功能扫描书籍二维码，请您确认授权，否则无法使用该功能',
    wanted: '相机权限',
  });

/** Opens the answer sheet for a section of a book. Returns false if the code does not belong to a book. */
export async function openAnswerSheet(code: Json): Promise<boolean> {
  if (code.optionType !== 'answerQuestion') return false;
  const { queType, subject, chapter } = code;
  // This chapter has a different name in the printed books than in the question bank.
  const renamed = subject === '财务会计' && chapter === '会计学原理';
  const queinfo = { queType, subject, chapter: renamed ? '总论' : chapter };
  await push(pageUrl('/pages/practiceReexamine/answerSheet/answerSheet', { queinfo }));
  return true;
}
