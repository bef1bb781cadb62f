/*
 * Mounts the multi-select in a real browser and drives it with key presses and clicks. `Field`
 * keeps the value between renders, so each pick comes back as the next `value`, and `reported`
 * sees the arrays on the way. The helpers below it read the document afresh at each call, so they
 * show what is on the page after the latest step, wherever the list is mounted.
 */
import type { PickerOption, PickerValue } from '@velmora/core/form/picker-option';
import { limitHeldKeys } from '@velmora/core/web/keyboard/limit-held-keys';
import { compose } from '@velmora/test-kit/input-method';
import { useReportedValue } from '@velmora/test-kit/use-reported-value';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ComboboxMultiSelect, type ComboboxMultiSelectProps } from './combobox-multi-select';

const people: PickerOption[] = [
  { value: 1, label: '王小明' },
  { value: 2, label: '王大同' },
  { value: 3, label: '林宇', disabled: true },
];

function Field({
  start = [],
  reported,
  ...rest
}: Partial<ComboboxMultiSelectProps> & {
  start?: PickerValue[];
  reported?: (values: PickerValue[]) => void;
}) {
  const [value, change] = useReportedValue(start, reported);
  return <ComboboxMultiSelect options={people} aria-label="成員" {...rest} value={value} onChange={change} />;
}

const list = () => document.querySelector('[role=listbox]');
const highlighted = () => document.querySelector('[data-highlighted]')?.textContent;
const chips = () =>
  [...document.querySelectorAll('[data-test=combobox-chip]')].map((chip) => chip.textContent);

test('options can be picked and removed while the list and the typed text stay', async () => {
  const reported = vi.fn();
  const screen = await render(<Field reported={reported} />);
  const box = screen.getByRole('combobox');
  await box.click();
  // 王 leaves rows 1 and 2. Enter picks 1, ArrowDown and Enter add 2, ArrowUp and Enter take 1 out
  // again, and the last Enter puts it back at the end, which gives [2, 1] and not [1, 2].
  await userEvent.keyboard('王{Enter}{ArrowDown}{Enter}{ArrowUp}{Enter}{Enter}');
  expect(reported.mock.calls.map(([values]) => values as number[])).toEqual([[1], [1, 2], [2], [2, 1]]);
  await expect.element(box).toHaveValue('王');
  expect(chips()).toEqual(['王大同', '王小明']);

  await screen.getByRole('button', { name: '移除 王小明' }).click();
  expect(chips()).toEqual(['王大同']);
  await expect.element(box).toHaveFocus();
  expect(list()).not.toBeNull();
  await userEvent.keyboard('{Escape}');
  await expect.poll(list).toBeNull();
  await expect.element(box).toHaveValue('');
  // Backspace in the empty input must not take away the last chip.
  await userEvent.keyboard('{Backspace}');
  expect(chips()).toEqual(['王大同']);
});

test('Enter picks an option only once, however long it is held down', async () => {
  const screen = await render(<Field />);
  onTestFinished(limitHeldKeys());
  await screen.getByRole('combobox').click();
  // Enter toggles, so four key events that all reached the field would pick and remove the option
  // in turn and leave no chip.
  await userEvent.keyboard('{Enter>4}{/Enter}');
  expect(chips()).toEqual(['王小明']);
});

test('the list opens at the first picked row that can be changed', async () => {
  // 3 is picked but disabled, so the highlight goes to 2. 9 is in no option list, so its chip
  // shows the bare value.
  const screen = await render(<Field start={[3, 2, 9]} />);
  await screen.getByRole('combobox').click();
  expect(highlighted()).toBe('王大同');
  expect(chips()).toEqual(['林宇', '王大同', '9']);
});

test('options that the caller fetches are shown when they arrive', async () => {
  const searched = vi.fn();
  const field = (options: PickerOption[]) => <Field options={options} fetchesOptions onSearch={searched} />;
  const screen = await render(field([]));
  await screen.getByRole('combobox').click();
  await expect.element(screen.getByText('沒有符合的選項')).toHaveAttribute('data-test', 'combobox-empty');
  await userEvent.keyboard('x');
  expect(searched).toHaveBeenLastCalledWith('x');
  await screen.rerender(field(people));
  // No label contains x, but all three rows are shown, because with `fetchesOptions` the
  // multi-select does not filter again.
  expect(document.querySelectorAll('[role=option]')).toHaveLength(3);
  // The first enabled value went from none to 1 when the options arrived, which moved the
  // highlight there.
  await userEvent.keyboard('{Enter}');
  expect(chips()).toEqual(['王小明']);
});

test('a press during a composition picks its row, and the composed text is then searched', async () => {
  const screen = await render(<Field />);
  await screen.getByRole('combobox').click();
  await compose('大');
  await screen.getByRole('option', { name: '王大同' }).click();
  expect(chips()).toEqual(['王大同']);
  // Only 王大同 contains 大, so a single row proves that the composed text became the search after the
  // press.
  await expect.poll(() => screen.getByRole('option').elements()).toHaveLength(1);
  await expect.element(screen.getByRole('combobox')).toHaveFocus();
});
