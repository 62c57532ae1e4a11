/*
 * Opens the viewer through previewImage and follows it in the page until it closes.
 */
import { fireEvent, screen } from '@testing-library/dom';
import { expect, it } from 'vitest';
import { previewImage } from '.';

it('starts with the tapped picture, says when one is missing, and closes', async () => {
  await previewImage({ urls: ['/a.png', '/b.png', '/c.png'], current: '/b.png' });
  await screen.findByRole('dialog', { name: '图片预览' });
  // The tapped picture has index 1, which the viewer counts as 2.
  expect(screen.getByText('2 / 3')).toBeTruthy();
  // The failed loading is simulated by firing the event by hand.
  fireEvent.error(screen.getByAltText('图片 2'));
  expect(await screen.findByText('图片没有加载出来')).toBeTruthy();
  screen.getByRole('button', { name: '关闭图片' }).click();
  await expect.poll(() => screen.queryByRole('dialog')).toBeNull();
});
