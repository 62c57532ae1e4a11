import { expect, it } from 'vitest';
import { push } from '@/shell';
import { openApp, student } from './openApp';

it('opens a page with its arguments, and the next one over it until the back key is pressed', async () => {
  const { screen, userBack } = await openApp({
    at: '/pages/my/systemSet/systemSet?from=100%25',
    signedIn: student,
  });
  expect(screen.getByText('100%')).toBeTruthy();
  await push('/pages/practice/searchQue/searchQue');
  expect(screen.getByText('题目查询')).toBeTruthy();
  await userBack();
  expect(screen.getByText('100%')).toBeTruthy();
});
