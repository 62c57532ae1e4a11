// Stands in for the service that turns speech, handwriting and formulas into text. It checks the form and the
// signature, and recognises nothing. For a recording it reports the length, so that a tester can tell which one
// arrived. With RECOGNITION_ORIGIN, _KEY and _SECRET in its environment, it signs the request again and forwards it to
// the real service, whose secret then never reaches a browser.
import { recognitionForms, signedForm, type RecognitionKind } from '@/components/voice/recognitionForm';
import { settings } from '@/settings';
import { calls, withFile, type Call, type Handler } from '../call';

const refusal = (errorCode: string, msg: string) => ({ errorCode, msg });

const kilobitRates = [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160];

/** Returns undefined unless every frame belongs to a mono MP3 at 16 kHz. Such a frame lasts 36 ms. */
function secondsOf(mp3: Buffer): number | undefined {
  let frames = 0;
  for (let at = 0; at + 4 <= mp3.length; frames++) {
    const head = mp3.readUInt32BE(at);
    const kilobits = kilobitRates[(head >> 12) & 15];
    if ((head & 0xfffe0cc0) >>> 0 !== 0xfff208c0 || !kilobits) return undefined;
    at += 4.5 * kilobits + ((head >> 9) & 1);
  }
  return frames > 0 ? Math.round(frames * 0.036) : undefined;
}

const understood = (found: object) => ({ errorCode: '0', ...found });

const answers: Record<RecognitionKind, (file: Buffer) => object> = {
  speech(mp3) {
    const seconds = secondsOf(mp3);
    if (seconds === undefined) return refusal('format', '不是16 kHz单声道的mp3');
    return seconds > 60
      ? refusal('length', '录音超过60秒')
      : understood({ result: [`这是一段${seconds}秒的录音`] });
  },
  handwriting: () =>
    understood({
      Result: {
        regions: [
          { lines: [{ text: 'Dear Professor Wang,' }] },
          { lines: [{ text: 'I am writing to ask for your advice ' }, { text: 'on my research plan.' }] },
        ],
      },
    }),
  formula: () => understood({ Result: { regions: [{ lines: [[{ text: 'x^{2}-5x+6=0' }]] }] } }),
};

/** The first field that is not what the app's key and secret give for this file at the time that it names. */
function wrongField(call: Call, kind: RecognitionKind, base64: string): string | undefined {
  const [salt, curtime] = [call.text('salt'), call.text('curtime')];
  const expected = signedForm(kind, base64, settings.recognitionAccount, { salt, curtime });
  if (!(Math.abs(Number(curtime) - call.now.getTime() / 1000) < 86_400)) return 'curtime';
  return Object.keys(expected).find((name) => !call.text(name) || call.text(name) !== expected[name]);
}

async function forward(origin: string, kind: RecognitionKind, base64: string): Promise<unknown> {
  const { RECOGNITION_KEY: key = '', RECOGNITION_SECRET: secret = '' } = process.env;
  const reply = await fetch(origin + recognitionForms[kind].path, {
    method: 'POST',
    body: new URLSearchParams(signedForm(kind, base64, { key, secret })),
    signal: AbortSignal.timeout(20_000),
  });
  return reply.json();
}

const recognises = (kind: RecognitionKind): Handler =>
  withFile((call) => {
    const base64 = call.text(recognitionForms[kind].carrier);
    const wrong = wrongField(call, kind, base64);
    if (wrong) return refusal('form', `${wrong}有误`);
    const origin = process.env.RECOGNITION_ORIGIN;
    if (!origin) return answers[kind](Buffer.from(base64, 'base64'));
    // The real service costs money, and anybody can read the app's own key in its code.
    return call.caller ? forward(origin, kind, base64) : refusal('login', '请先登录');
  });

export default calls({
  'POST /asrapi': recognises('speech'),
  'POST /ocr_hand_writing': recognises('handwriting'),
  'POST /ocr_formula': recognises('formula'),
});
