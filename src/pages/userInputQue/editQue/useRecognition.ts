// Recognises the texts of all cards in one request, and shows an estimated progress meanwhile.
import { tellFailure } from '@/components/actions/checkLogin';
import { stack } from '@/platform/capture/pictures';
import { modal } from '@/platform/dialogs';
import { removeFile } from '@/platform/files';
import { onUnload } from '@/shell';
import { ref } from 'vue';
import { recogniseQuestions } from '../parts/inputQueApi';
import { contentOf, type Card } from '../parts/cards';

const stackWidth = 1500;
const msOfQuestion = 5000;

export function useRecognition() {
  /**
   * The progress is estimated from the elapsed time, and never reaches the last question. It is undefined when the
   * cards can be edited.
   */
  const progress = ref<{ counted: number; of: number }>();
  let timer: ReturnType<typeof setInterval> | undefined;
  let isGone = false;

  onUnload(() => {
    isGone = true;
    clearInterval(timer);
  });

  function progressTime(): void {
    if (progress.value && progress.value.counted + 1 < progress.value.of) progress.value.counted += 1;
  }

  /** Joins the pictures into one. If that fails, the student is told, and the result is undefined. */
  async function onePicture(crops: string[]): Promise<string | undefined> {
    try {
      return crops.length > 1 ? await stack(crops, stackWidth) : crops[0];
    } catch (failure) {
      console.info('The crops could not be joined.', failure);
      const content = '题目保留了切分时的文字，可以手动编辑。';
      if (!isGone) void modal({ title: '图片处理失败,请稍后再试', content, showCancel: false });
      return undefined;
    }
  }

  async function fill(targets: Card[], picture: string): Promise<boolean> {
    let isRead = true;
    try {
      const entries = await recogniseQuestions(picture);
      targets.forEach((card, place) => {
        const entry = entries[place];
        Object.assign(card, entry, { question: entry?.question || card.question });
      });
    } catch (failure) {
      isRead = false;
      if (!isGone) tellFailure(failure, '图片处理失败，请稍后再试！');
    }
    if (targets.length > 1) await removeFile(picture);
    return isRead;
  }

  async function recognise(cards: Card[]): Promise<void> {
    const targets = cards.filter(({ crop }) => crop);
    progress.value = { counted: 0, of: cards.length };
    timer = setInterval(progressTime, msOfQuestion);
    const picture = await onePicture(targets.map(({ crop }) => crop));
    const isRead = picture !== undefined && !isGone && (await fill(targets, picture));
    for (const card of targets) card.isUnread = !isRead;
    for (const card of cards) card.known = contentOf(card);
    clearInterval(timer);
    setTimeout(() => (progress.value = undefined), picture ? 1000 : 0);
  }

  return { progress, recognise };
}
