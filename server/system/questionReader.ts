// Stands in for the AI that reads stems and options from cropped photos of questions. On a sample sheet it recognises
// the questions by their background colours. For any other photo it returns all questions of the sample sheet.
import { sheetQuestions, type SheetQuestion } from '@/platform/capture/sampleSheets';
import { optionLetters } from '@/questions/bank/question';
import { calls, refuse, withFile } from '../call';
import { delayed, lastCuts } from '../exam/books/paperCut';
import { decodeJpeg } from '../files/jpeg';
import { sentPicture } from '../files/pictures';

const samplesInRow = 40;
/** How far compression may have shifted a colour. */
const tolerance = 12;
/** A share of the picture's width. A lower stripe is only the edge of a neighbouring question in a generous crop. */
const leastHeight = 0.08;

/** The question whose background colour shows in a row of pixels. */
function questionIn(row: Uint8Array): SheetQuestion | undefined {
  const places = Array.from(
    { length: samplesInRow },
    (_, at) => 4 * Math.floor((at * row.length) / 4 / samplesInRow),
  );
  const shows = ({ ground }: SheetQuestion, place: number) =>
    ground.every((value, colour) => Math.abs((row[place + colour] ?? 0) - value) <= tolerance);
  return sheetQuestions.find((question) => places.filter((place) => shows(question, place)).length > 8);
}

/** The size comes from the decoder, because a file's header may lie about it. */
export async function questionsIn(photo: () => Uint8Array, userOpenid: string): Promise<SheetQuestion[]> {
  const decoded = decodeJpeg(photo, userOpenid);
  const { width, data: pixels } = await decoded.catch(() => refuse('图片无法识别', 415));
  if (width === 0) refuse('图片无法识别', 415);
  const rowLength = 4 * width;
  const rows = new Map<SheetQuestion, number>();
  const found = new Set<SheetQuestion>();
  for (let at = 0; at < pixels.length; at += rowLength) {
    const question = questionIn(pixels.subarray(at, at + rowLength));
    if (!question) continue;
    const height = (rows.get(question) ?? 0) + 1;
    rows.set(question, height);
    if (height > leastHeight * width) found.add(question);
  }
  return [...found];
}

function completion(questions: SheetQuestion[]): string {
  const entries = questions.map(({ question, options }) => ({
    question,
    ...Object.fromEntries(optionLetters.map((letter, place) => [`select${letter}`, options[place]])),
  }));
  const content = ['```json', JSON.stringify(entries), '```'].join('\n');
  return JSON.stringify({ choices: [{ message: { content } }] });
}

export default calls({
  'POST /api/chatGpt/recPictureQueByGpt': withFile(async (call) => {
    const { format, bytes } = sentPicture(call);
    const { userOpenid } = call.account;
    const sheet = call.records(lastCuts).find({ userOpenid })?.sheet ?? 'blank';
    if (sheet === 'blank' || sheet === 'unreadable') return 'null';
    const data = completion(
      sheet === 'other' || format === 'png' ? sheetQuestions : await questionsIn(() => bytes, userOpenid),
    );
    return sheet === 'slow' ? delayed(data, 12_000) : data;
  }),
});
