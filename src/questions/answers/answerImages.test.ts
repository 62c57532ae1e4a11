/*
 * These tests run `AnswerImages` on a simulated device, with an in-memory transport in place of
 * the service. `open` builds a question, a host and the images object around one shared
 * attachments array, and the tests then read the upload states from that array. The device, the
 * store and the transport are global, so they are set up again for each test.
 */
import * as files from '@/platform/files';
import { useTransport } from '@/platform/http';
import { resetDevice, setDevice } from '@/platform/simulated/device';
import { installStore, openStore, storage } from '@/platform/storage';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { reactive } from 'vue';
import { AnswerImages } from './answerImages';
import type { ExamAttachment } from '../bank/question';

/**
 * Builds a new response for each request, because a response body can be read only once and one
 * test uploads several photos.
 */
const stored = () => Response.json({ code: 200, name: '/system/files/1/photo.png' });
const unreachable = () => Promise.reject(new Error('no network'));

beforeEach(async () => {
  installStore(await openStore(crypto.randomUUID()));
  storage.set('token', 'token');
  storage.set('user', '{"userOpenid":"u1"}');
  setDevice({ pictures: 'sample' });
});

afterEach(() => {
  resetDevice();
  vi.restoreAllMocks();
});

/** Opens a question that has this many photos, in a session that accepts more. */
function open(reply: () => Response | Promise<Response> = stored, count = 0) {
  useTransport(async () => reply());
  const attachments: ExamAttachment[] = Array.from({ length: count }, (_, at) => ({
    id: String(at),
    path: '',
    url: 'https://files.example/1.jpg',
    status: 'done',
  }));
  const question = reactive({ attachments });
  const host = {
    user: { userOpenid: 'u1' },
    locked: false,
    // Together with `locked: false` this lets the photos change.
    isAwaited: () => true,
    drafts: undefined,
    saveDraft: vi.fn(),
    toast: vi.fn(),
  };
  const images = new AnswerImages(host, { aPick: 3, inAll: 9, keeps: true });
  // A function, so that each call reads the current states.
  const states = () => question.attachments.map(({ status }) => status);
  return { images, host, question, states };
}

// Seven photos and three more would make ten, so only two are taken. With nine, none is.
it.each([
  [0, 3],
  [7, 9],
  [8, 9],
  [9, 9],
])('takes three photos at once and nine in all: from %i to %i', async (before, after) => {
  const { images, question, states } = open(stored, before);
  await images.add(question);
  expect(states()).toEqual(Array.from({ length: after }, () => 'done'));
  expect(question.attachments.at(-1)?.url).toMatch(/^https?:\/\//);
});

it('keeps a photo whose upload fails, for another try', async () => {
  const { images, host, question, states } = open(unreachable);
  await images.add(question);
  expect(states()).toEqual(['error', 'error', 'error']);
  expect(host.toast).toHaveBeenLastCalledWith('图片上传失败，请重试');
  // The transport is replaced under the same `images`, so the retry succeeds. Only the first photo
  // is retried, and the others stay failed.
  useTransport(async () => Promise.resolve(stored()));
  const [photo] = question.attachments;
  if (photo) await images.upload(question, photo);
  expect(states()).toEqual(['done', 'error', 'error']);
  // Only a kept file is still there after a restart.
  expect(photo?.path).toMatch(/^file:\/kept\//);
});

it('uploads what a full disk does not take, and says so once', async () => {
  // Keeping fails for each of the three photos, yet one message is expected.
  vi.spyOn(files, 'keepFile').mockRejectedValue(new Error('QuotaExceededError'));
  const { images, host, question, states } = open();
  await images.add(question);
  expect(host.toast.mock.calls).toEqual([['图片未能保存到本机，请等待上传完成']]);
  expect(states()).toEqual(['done', 'done', 'done']);
});

it('forgets a photo that is removed while it is uploaded', async () => {
  let answer: (reply: Response) => void = () => {};
  const { images, question } = open(() => new Promise((resolve) => (answer = resolve)));
  // Not awaited, because `add` waits for uploads whose replies are still held back.
  const adding = images.add(question);
  await vi.waitFor(() => expect(question.attachments.map(({ status }) => status)).toContain('uploading'));
  const [photo] = question.attachments;
  if (photo) images.remove(question, photo);
  expect(question.attachments).toHaveLength(2);
  // `remove` returns before the file is deleted, so the test polls until reading it fails.
  await expect.poll(() => files.readFile(photo?.path ?? '').catch(() => 'gone')).toBe('gone');
  answer(stored());
  void adding;
});

it.each([
  ['cancelled', 0],
  ['failing', 1],
] as const)('changes nothing when the album is %s', async (pictures, toasts) => {
  setDevice({ pictures });
  const { images, host, question } = open();
  await images.add(question);
  // Cancelling is the student's choice and shows no message, but a failure shows one.
  expect([question.attachments.length, host.toast.mock.calls.length]).toEqual([0, toasts]);
});
