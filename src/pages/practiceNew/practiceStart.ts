// Starts practices from the chapter tree.
import { record } from '@/api/read';
import { Refusal } from '@/api/refusal';
import { readUser } from '@/api/user';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { requireLogin } from '@/components/actions/checkLogin';
import { useAction } from '@/components/actions/useAction';
import { modal, toast } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import {
  practiceDraftKeys,
  unfinishedPractices,
  type UnfinishedPractice,
} from '@/questions/bank/practiceDrafts';
import { isSubmission, type PracticeParameters } from '@/questions/bank/practiceKit';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import {
  chapterToContinue,
  isFinished,
  queinfoOf,
  type Chapter,
  type ChapterTree,
  type Section,
} from './chapterTree';
import { resetSection } from './practiceTabApi';
import type { QueSet } from './queSet';
import type { Subject } from './subjects';

interface PracticeStartHost {
  /** The tree of the chosen subject, or undefined while it is loading. */
  tree: () => ChapterTree | undefined;
  queSet: () => QueSet;
  /** Reloads the tree, because a section was started again and the tree shows its old progress. */
  updateBatchQueType: (subject: unknown) => Promise<void>;
}

const openPractice = ({ practicePage }: Subject, queinfo: PracticeParameters) =>
  push(pageUrl(practicePage, { queinfo }));

/**
 * Removes the drafts of a section that is started again, under all settings. Otherwise the next practice would restore
 * the old answers. A draft with an unconfirmed hand-in stays.
 */
function forgetAnswers({ initial }: Subject, queinfo: PracticeParameters): void {
  if (!initial) return;
  for (const key of practiceDraftKeys(readUser().userOpenid, initial.bank, queinfo)) {
    if (!isSubmission(record(storage.get(key)).pendingSubmission)) storage.remove(key);
  }
}

export function usePracticeStart({ tree, queSet, updateBatchQueType }: PracticeStartHost) {
  /** Returns the subject's unfinished practices on this phone. The one to continue with comes first. */
  function unfinished(): UnfinishedPractice[] {
    const from = tree();
    if (!from) return [];
    const queinfo = queinfoOf(from, { chapter: '' }, queSet());
    return unfinishedPractices(readUser().userOpenid, from.of.initial?.bank, queinfo);
  }

  /**
   * Whether this phone has unfinished answers here. They stay reachable even if the chapter has been finished
   * meanwhile.
   */
  const isUnfinished = ({ chapter, section = '' }: { chapter: string; section?: string }): boolean =>
    unfinished().some((one) => one.chapter === chapter && one.section === section);

  async function open(place: { chapter: string; section?: string }): Promise<void> {
    const from = tree();
    if (from) await openPractice(from.of, queinfoOf(from, place, queSet()));
  }

  /** Starts a practice of a chapter in the list. */
  async function gochapterAnswer(chapter: Chapter): Promise<void> {
    if (!requireLogin()) return;
    if (isFinished(chapter) && !isUnfinished(chapter))
      await toast('您已完成该章节答题,请点击下一章节进行答题', { duration: 2000 });
    else await open(chapter);
  }

  /** Goes on with an unfinished practice, or else with the chapter that comes next. */
  async function gochapterAnswerplus(): Promise<void> {
    const from = tree();
    if (!requireLogin() || !from) return;
    const place = unfinished()[0] ?? chapterToContinue(from);
    if (place) await open(place);
    else await toast('您已完成最后一章节答题', { duration: 2000 });
  }

  async function goanswer({ chapter }: Chapter, section: Section): Promise<void> {
    const from = tree();
    if (!requireLogin() || !from) return;
    const place = { chapter, section: section.section };
    const queinfo = queinfoOf(from, place, queSet());
    if (!isFinished(section) || isUnfinished(place)) {
      await openPractice(from.of, queinfo);
      return;
    }
    const isSure = await modal({
      title: '温馨提示',
      content: '您已完成该小节题目，是否重头开始练习？ ',
      cancelText: '返回',
    });
    if (isSure) await resetSectionAnswerRecord(from.of, queinfo);
  }

  const { run: reset } = useAction(
    (of: Subject, queinfo: PracticeParameters) => resetSection(of, queinfo).then(() => true),
    {
      loading: '加载中..',
      failed: (failure) =>
        failure instanceof Refusal ? '重置失败，请稍后再试' : '重置失败，请检查网络后再试',
    },
  );

  async function resetSectionAnswerRecord(of: Subject, queinfo: PracticeParameters): Promise<void> {
    const isWanted = beginNavigation();
    if (!(await reset(of, queinfo))) return;
    forgetAnswers(of, queinfo);
    await Promise.all([isWanted() && openPractice(of, queinfo), updateBatchQueType(queinfo.subject)]);
  }

  return { unfinished, gochapterAnswer, gochapterAnswerplus, goanswer };
}
