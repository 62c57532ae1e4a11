/*
 * Checks the recognition service from both ends: the signature on a form, the service's verdict on
 * a posted recording, and the text that the app makes of an answer. `mp3` builds 28 equal frames
 * of 144 bytes, and at 36 ms each they last 1.008 seconds. The last cases replace `fetch` to see
 * whether, and under which key, a request is forwarded.
 */
import { createHash } from 'node:crypto';
import { recognise } from '@/components/voice/recognise';
import { signedForm } from '@/components/voice/recognitionForm';
import { addFile } from '@/platform/files';
import { settings } from '@/settings';
import { openApp, student } from '@tests/openApp';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createService } from '../service';

const picture = () => addFile(new File(['picture'], 'a.jpg'));
const at = '/pages/practice/searchQue/searchQue';

/** One second; `third` is the byte of a frame's head that names its rates. */
const mp3 = (third = 0x48) =>
  Buffer.alloc(28 * 144, Buffer.concat([Buffer.of(0xff, 0xf3, third, 0xc4)], 144)).toString('base64');

// Up to 20 characters are signed whole. The second input has 21, so its first ten, the number 21
// and its last ten are signed.
it.each([
  ['a'.repeat(20), 'a'.repeat(20)],
  ['0123456789+abcdefghij', '012345678921abcdefghij'],
])('signs "%s" as "%s", between the key and salt, time and secret', (input, shortened) => {
  const { sign } = signedForm('speech', input, { key: 'K', secret: 'S' }, { salt: '1500', curtime: '2' });
  expect(sign).toBe(createHash('sha256').update(`K${shortened}15002S`).digest('hex'));
});

it.each([
  ['as the app sends it', {}, mp3(), '0'],
  ['with another signature', { sign: 'f'.repeat(64) }, mp3(), 'form'],
  ['that names another rate', { rate: '8000' }, mp3(), 'form'],
  ['of 22 kHz', {}, mp3(0x40), 'format'],
])('judges a recording %s', async (_, differences, file, errorCode) => {
  const service = createService();
  onTestFinished(service.close);
  // The differences are laid over a form that is already signed. The rate is no part of the
  // signature, so it is caught only because the service compares each field it expects.
  const body = new URLSearchParams({
    ...signedForm('speech', file, settings.recognitionAccount),
    ...differences,
  });
  const reply = await service.request('/outside/asrapi', {
    method: 'POST',
    body: body.toString(),
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
  });
  expect(await reply.json()).toMatchObject({ errorCode });
});

it('reads handwriting paragraph by paragraph, and a formula', async () => {
  await openApp({ at });
  // A dot matches no line break, so this also proves that the two lines of the second paragraph
  // are joined into one.
  expect(await recognise('handwriting', picture())).toMatch(/^Dear .*,\nI am .* advice on my .*\n$/);
  expect(await recognise('formula', picture())).toBe('x^{2}-5x+6=0\\newline ');
});

it.each([
  [student, 1],
  [undefined, 0],
])('asks the real service under its own key for the account %s', async (signedIn, calls) => {
  await openApp({ at, signedIn });
  vi.stubEnv('RECOGNITION_ORIGIN', 'https://reader.example');
  vi.stubEnv('RECOGNITION_KEY', 'real');
  // Replaced only after the app has opened, so that requests made while opening are not counted.
  const asked = vi
    .spyOn(globalThis, 'fetch')
    .mockResolvedValue(new Response('{"errorCode":"0","result":["好"]}'));
  onTestFinished(() => {
    vi.unstubAllEnvs();
    asked.mockRestore();
  });
  // A refusal rejects, and the empty string stands for it here.
  expect(await recognise('speech', picture()).catch(() => '')).toBe(calls ? '好' : '');
  const keys = asked.mock.calls.map(
    ([, sent]) => sent?.body instanceof URLSearchParams && sent.body.get('appKey'),
  );
  expect(keys).toEqual(calls ? ['real'] : []);
});
