// Stands in for the service that finds the questions on a photographed page. It recognises the device panel's sample
// sheets by their size. For any other photo it reports their three questions at the same relative places.
import { isSheetName, sheetQuestions, sheetSizes, type SheetName } from '@/platform/capture/sampleSheets';
import { calls, withFile } from '../../call';
import { sentPicture } from '../../files/pictures';
import { kind, type Stored } from '../../records';

/** The sheet that an account sent last. The stand-in in system/questionReader.ts chooses its answer by it. */
interface LastCut extends Stored {
  userOpenid: string;
  sheet: SheetName | 'other';
}

export const lastCuts = kind<LastCut>('lastCut');

/** Returns a successful response whose body arrives `ms` later. */
export function delayed(data: unknown, ms: number): Response {
  const reply = new TextEncoder().encode(JSON.stringify({ code: 200, success: true, msg: '', data }));
  let timer: ReturnType<typeof setTimeout>;
  const body = new ReadableStream({
    start(stream) {
      timer = setTimeout(() => {
        stream.enqueue(reply);
        stream.close();
      }, ms);
    },
    cancel: () => clearTimeout(timer),
  });
  return new Response(body, { headers: { 'Content-Type': 'application/json' } });
}

function questionsOn(sheet: LastCut['sheet'], width: number, height: number) {
  const printed = sheetSizes[sheet === 'other' ? 'questions' : sheet];
  const point = (x: number, y: number) => ({
    x: Math.round((x * width) / printed.width),
    y: Math.round((y * height) / printed.height),
  });
  return sheetQuestions.map(({ frame: { x, y, w, h }, printed: lines }) => ({
    text: sheet === 'unreadable' ? '' : lines.join(' '),
    content_list_info: [{ pos: [point(x, y), point(x + w, y), point(x + w, y + h), point(x, y + h)] }],
  }));
}

export default calls({
  'POST /api/exam/paper/recognizeEduPaperCutUploadImg': withFile((call) => {
    const { width, height } = sentPicture(call);
    const sheet =
      Object.keys(sheetSizes)
        .filter(isSheetName)
        .find((name) => sheetSizes[name].width === width && sheetSizes[name].height === height) ?? 'other';
    const { userOpenid } = call.account;
    call.records(lastCuts).put({ userOpenid }, { userOpenid, sheet });
    const pages = sheet === 'blank' ? [] : [{ subject_list: questionsOn(sheet, width, height) }];
    const data = JSON.stringify({ page_list: pages });
    return sheet === 'slow' ? delayed(data, 4000) : data;
  }),
});
