/*
 * Renders the part below an answered question: the analysis, the exam point and the discussion.
 * The exam point is led through its states by new props on one panel, and taps are checked by what
 * the panel emits to its host. For the watch over the discussion a fake observer takes the
 * browser's place, so a test decides when the comments come into view.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/vue';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import PracticeReview from './PracticeReview.vue';
import { readQuestion } from '../bank/question';

const question = readQuestion({
  id: 1,
  userAnswer: 'B',
  rightAnswer: 'A',
  analysis: '因为所以',
  chapter: '代数',
  examPoints: '韦达定理',
});

afterEach(cleanup);

it('shows the exam point from its loading over a failure to its text, which starts folded', async () => {
  const panel = render(PracticeReview, { props: { question, knowledgeLoading: true } });
  expect(screen.getByText('考点加载中…')).toBeTruthy();
  expect(screen.getByText('代数 > 韦达定理')).toBeTruthy();

  // The failure text is itself what is tapped to try again. The panel loads nothing and just emits
  // the wish.
  await panel.rerender({ knowledgeLoading: false, knowledgeError: true });
  await fireEvent.click(screen.getByText('考点加载失败，点击重试'));
  expect(panel.emitted('retry-knowledge')).toHaveLength(1);

  await panel.rerender({ knowledgeError: false, knowledge: { knowledgePoints: '两根之和' } });
  expect(screen.queryByText('两根之和')).toBeNull();
  await fireEvent.click(screen.getByText('展开全部考点内容'));
  expect(screen.getByText('两根之和')).toBeTruthy();

  // With null the whole section goes, its heading included.
  await panel.rerender({ knowledge: null });
  expect(screen.queryByText('考点')).toBeNull();
});

it('answers a comment or one of its replies, both below the same comment', async () => {
  const said = { avatar: '', createTime: '', childNums: 0, childCommentsDao: [] };
  const comments = [
    {
      ...said,
      id: 7,
      nickName: '一二三四五六七八九十甲',
      content: '问',
      childCommentsDao: [{ ...said, id: 8, nickName: '', replyName: '甲', content: '答' }],
    },
    { ...said, id: 9, nickName: '一二三四五六七八九十', content: '又问' },
  ];
  const panel = render(PracticeReview, { props: { question, comments } });
  // Eleven characters are cut to the first five and '**', ten are shown in full, and an empty name
  // becomes '同学'.
  for (const name of ['一二三四五**', '同学', '一二三四五六七八九十']) {
    await fireEvent.click(screen.getByText(name));
  }
  // The host gets the names uncut. Comment 7 and its reply 8 both give parentId 7, because a reply
  // to a reply stays below the same comment.
  expect(panel.emitted('reply')).toEqual([
    [{ id: 7, nickName: '一二三四五六七八九十甲', parentId: 7 }],
    [{ id: 8, nickName: '', parentId: 7 }],
    [{ id: 9, nickName: '一二三四五六七八九十', parentId: 9 }],
  ]);
});

it('leaves the analysis to the pictures of its host, and the letters out of a subjective question', () => {
  render(PracticeReview, {
    props: { question: { ...question, analysis: '' }, subjective: true, analysisPlaceholder: '' },
    slots: { 'analysis-extra': '解析图' },
  });
  expect(screen.getByText('解析图').textContent).toBe('解析图');
  expect(screen.queryByText('正确答案：')).toBeNull();
});

describe('the watch over the discussion', () => {
  interface Watch {
    margin: string | undefined;
    isOver: boolean;
    notice: (isIntersecting: boolean) => void;
  }
  let watches: Watch[];

  beforeEach(() => {
    watches = [];
    // Reports nothing by itself. It notes its margin and whether it was disconnected, and a test
    // speaks for it through `notice`.
    class Observer {
      readonly #watch: Watch;

      constructor(
        tell: (notices: { isIntersecting: boolean }[]) => void,
        { rootMargin }: IntersectionObserverInit,
      ) {
        this.#watch = {
          margin: rootMargin,
          isOver: false,
          notice: (isIntersecting) => tell([{ isIntersecting }]),
        };
        watches.push(this.#watch);
      }

      observe() {}
      disconnect() {
        this.#watch.isOver = true;
      }
    }
    vi.stubGlobal('IntersectionObserver', Observer);
  });

  it('starts anew for each layout, and what the one before still says is not heard', async () => {
    const panel = render(PracticeReview, {
      props: { question, observeComments: true, commentViewportTop: 84 },
    });
    await nextTick();
    await panel.rerender({ commentViewportTop: 96 });
    // The top margin is the negative `commentViewportTop`: 84 gives '-84px'. A new value can't be
    // set on a running observer, so the first is disconnected and a second one made.
    expect(watches.map(({ margin, isOver }) => [margin, isOver])).toEqual([
      ['-84px 0px -100px', true],
      ['-96px 0px -100px', false],
    ]);
    // The old watch speaks after its end, and nothing may be emitted for it.
    watches[0]?.notice(true);
    expect(panel.emitted('comments-visibility')).toBeUndefined();
    watches[1]?.notice(true);
    watches[1]?.notice(false);
    expect(panel.emitted('comments-visibility')).toEqual([[true], [false]]);

    await panel.rerender({ observeComments: false });
    // Switching the watch off ends the second one and starts no third.
    expect(watches.map(({ isOver }) => isOver)).toEqual([true, true]);
  });
});
