// A response without data is a failed load. A list that took it for an empty one would tell a student that her courses
// or orders are gone.
import { expect, it, vi } from 'vitest';
import { openApp, student } from './openApp';

it.each([
  '/pages/messageList/messageList',
  '/pages/orderList/orderList',
  '/pages/contract/myContract/myContract',
  '/pages/teach/myCourse/myCourse',
  '/pages/teach/liveList/liveList?largeCategory=MPACC',
  '/pages/essayCorrect/lookJobs/lookJobs',
  '/pages/examList/examList',
  '/pages/examRecord/examRecord',
  '/pages/AILearningAssistant/knowReviewList/knowReviewList',
])('offers another try when a response has no data: %s', async (at) => {
  vi.spyOn(console, 'info').mockReturnValue();
  const { screen } = await openApp({
    at,
    signedIn: student,
    answer: () => Response.json({ code: 200, msg: '' }),
  });
  expect(screen.getAllByRole('button', { name: /重试|重新加载/ })).not.toEqual([]);
  expect(screen.queryByText(/^(暂无|暂时还没有|还没有)/)).toBeNull();
});
