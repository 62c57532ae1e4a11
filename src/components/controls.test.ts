import userEvent from '@testing-library/user-event';
import { render, screen } from '@testing-library/vue';
import { expect, it, vi } from 'vitest';
import StarInput from './form/StarInput.vue';
import Switch from './form/Switch.vue';
import DateSheet from './wheels/DateSheet.vue';
import TimeSheet from './wheels/TimeSheet.vue';

const early = { min: '05:00', max: '08:00' };

it.each([
  ['the end of a shorter month', DateSheet, { value: '2028-01-31' }, { 月: '02' }, '2028-02-29'],
  [
    'the last allowed day',
    DateSheet,
    { value: '2025-12-20', max: '2026-03-08' },
    { 年: '2026' },
    '2026-03-08',
  ],
  [
    'the limit for a start outside it',
    DateSheet,
    { value: '2025-01-20', min: '2026-03-08' },
    {},
    '2026-03-08',
  ],
  ['the same minute in another hour', TimeSheet, { value: '06:30', ...early }, { 时: '07' }, '07:30'],
  ['the last allowed minute', TimeSheet, { value: '06:30', ...early }, { 时: '08' }, '08:00'],
])('the wheels pick %s', async (_, sheet, props, turns, picked) => {
  const onPick = vi.fn();
  render(sheet, { props: { title: '选择', ...props, onPick } });
  for (const [name, value] of Object.entries<string>(turns))
    await userEvent.selectOptions(screen.getByLabelText(name), value);
  await userEvent.click(screen.getByText('确定'));
  expect(onPick.mock.calls).toEqual([[picked]]);
});

it('a switch stays off until its owner accepts the change', async () => {
  const update = vi.fn();
  const control = render(Switch, {
    props: { label: '默认地址', modelValue: false, 'onUpdate:modelValue': update },
  });
  await userEvent.click(screen.getByRole('switch', { name: '默认地址' }));
  expect(update).toHaveBeenCalledWith(true);
  screen.getByRole('switch', { checked: false });
  await control.rerender({ modelValue: true });
  screen.getByRole('switch', { checked: true });
});

it('stars give a half as a number', async () => {
  const stars = render(StarInput, { props: { label: '响应速度', modelValue: 0 } });
  await userEvent.click(screen.getByRole('radio', { name: '3.5 星' }));
  expect(stars.emitted('update:modelValue')).toEqual([[3.5]]);
});
