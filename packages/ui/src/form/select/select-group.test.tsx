/*
 * Runs `SelectGroup` in a real browser and checks what it reports, where the focus goes and what
 * is rendered. The tests render `Field`, which holds the value, so a pick changes the control as
 * it would in a form, while a mock collects the reported values. Tests that use the keyboard on an
 * open list first wait until a row has the focus, because the keys go to the focused element.
 */
import type { MaybePicked, PickerOption } from '@velmora/core/form/picker-option';
import { useReportedValue } from '@velmora/test-kit/use-reported-value';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { tap } from '@velmora/test-kit/tap';
import { withMotion } from '@velmora/test-kit/with-motion';
import { Dialog } from 'radix-ui';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { InputGroup } from '../input-group';
import { SelectGroup, type SelectGroupProps } from './select-group';
import { TextInput } from '../text-box/text-input';

withMotion();

/**
 * Two rows share a group, one of them has a description, and the disabled row has no group. The
 * tests below rely on these differences.
 */
const options: PickerOption[] = [
  { value: 1, label: '每天', group: '常用' },
  { value: 2, label: '每週', group: '常用', description: '週一早上' },
  { value: 3, label: '每月', disabled: true },
];

/**
 * `rest` may replace the options and the name, but not `value` and `onChange`, which come after
 * it.
 */
function Field({
  start = 1,
  reported,
  ...rest
}: Partial<SelectGroupProps> & { start?: MaybePicked; reported?: (value: MaybePicked) => void }) {
  const [value, change] = useReportedValue<MaybePicked>(start, reported);
  return <SelectGroup options={options} aria-label="多久一次" {...rest} value={value} onChange={change} />;
}

/**
 * A function, so that `expect.poll` queries the document again on each try. It gives null while
 * the list is closed.
 */
const list = () => document.querySelector('[role=listbox]');

test('a pick is reported with its original value, and picking the same row again is reported too', async () => {
  const reported = vi.fn();
  const screen = await render(<Field reported={reported} />);
  const trigger = screen.getByRole('combobox');
  const picks: (() => Promise<void>)[] = [
    () => screen.getByRole('option', { name: '每週' }).click(),
    () => screen.getByRole('option', { name: '每週' }).click(),
    () => userEvent.keyboard('{Enter}'),
    () => userEvent.keyboard(' '),
    () => tap(screen.getByRole('option', { name: '每週' })),
  ];
  for (const [at, pick] of picks.entries()) {
    await trigger.click();
    await expect.poll(list).not.toBeNull();
    // The list opens with the focus on the picked row: the start value 1 in the first round, and 2
    // after that. This is why Enter and the space key pick the same row again.
    await expect.element(screen.getByRole('option', { name: at === 0 ? '每天' : '每週' })).toHaveFocus();
    await pick();
    await expect.poll(list).toBeNull();
    // In the third round `at` is 2, so three calls with 2 are expected. The number must not arrive
    // as the text '2'.
    expect(reported.mock.calls).toEqual(Array.from({ length: at + 1 }, () => [2]));
  }
  await trigger.click();
  // `force` skips the wait for an enabled element, which would not end on this disabled row. The
  // count below must stay at five.
  await screen.getByRole('option', { name: '每月' }).click({ force: true });
  await userEvent.keyboard('{Escape}');
  await expect.poll(list).toBeNull();
  expect(reported).toHaveBeenCalledTimes(picks.length);
});

test('Escape closes the list, and the next one closes the surrounding dialog', async () => {
  const screen = await render(
    <Dialog.Root defaultOpen>
      <Dialog.Content aria-describedby={undefined}>
        <Dialog.Title>排程</Dialog.Title>
        <Field />
      </Dialog.Content>
    </Dialog.Root>,
  );
  await screen.getByRole('combobox').click();
  await expect.element(screen.getByRole('option', { name: '每天' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.poll(list).toBeNull();
  // Shows that the first Escape was not also handled by the dialog.
  await expect.element(screen.getByRole('dialog')).toBeVisible();
  await expect.element(screen.getByRole('combobox')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => document.querySelector('[role=dialog]')).toBeNull();
});

// `FieldClear` clears on pointerdown for a mouse, and on click for a touch or a key, so each way
// takes its own path through the code.
test.each<[string, (clear: HTMLElement) => Promise<void>]>([
  ['a click', (clear) => userEvent.click(clear)],
  ['a touch', tap],
  [
    'Enter',
    (clear) => {
      clear.focus();
      return userEvent.keyboard('{Enter}');
    },
  ],
])('%s on the × button clears the value and keeps the list closed', async (_, press) => {
  const reported = vi.fn();
  const screen = await render(<Field reported={reported} clearable />);
  const clear = screen.getByLabelText('清除');
  await press((await clear.findElement()) as HTMLElement);
  await expect.element(screen.getByRole('combobox')).toHaveTextContent('請選擇');
  // A list opened by mistake could appear a little later, and a check made at once would miss it.
  await nextFrames();
  expect(list()).toBeNull();
  // A single call shows that pointerdown and click did not both clear the value.
  expect(reported.mock.calls).toEqual([[null]]);
  expect(clear.query()).toBeNull();
});

test('an empty row is a choice of its own, and the × button returns to it', async () => {
  const reported = vi.fn();
  const withEmptyRow = [{ value: '', label: '不加東西' }, ...options];
  const screen = await render(<Field start="" options={withEmptyRow} clearable reported={reported} />);
  const trigger = screen.getByRole('combobox');
  await expect.element(trigger).toHaveTextContent('不加東西');
  expect(screen.getByLabelText('清除').query()).toBeNull();
  await trigger.click();
  await screen.getByRole('option', { name: '不加東西' }).click();
  expect(reported).toHaveBeenLastCalledWith('');
  await trigger.click();
  await screen.getByRole('option', { name: '每天' }).click();
  await screen.getByLabelText('清除').click();
  await expect.element(trigger).toHaveTextContent('不加東西');
  // Picking the empty row again is reported as ''. The × also reports '' here and not null,
  // because the options contain an empty row.
  expect(reported.mock.calls).toEqual([[''], [1], ['']]);
});

test('a very long list has a search, and only its rows in view are rendered', async () => {
  const reported = vi.fn();
  const many = Array.from({ length: 3000 }, (_, value) => ({ value, label: `第 ${value} 項` }));
  const withEmptyRow = [{ value: '', label: '不限' }, ...many];
  const screen = await render(<Field start="" options={withEmptyRow} clearable reported={reported} />);
  const field = screen.getByRole('combobox', { name: '多久一次' });
  await expect.element(field).toHaveValue('不限');
  expect(screen.getByLabelText('清除').query()).toBeNull();
  await field.click();
  await expect.element(screen.getByRole('option', { name: '不限' })).toBeVisible();
  // Eight rows of 2rem fit into the list height of 16rem, and the overscan adds a few, so 50
  // leaves ample room.
  expect(document.querySelectorAll('[role=option]').length).toBeLessThan(50);
  // The click on the field selects its text, so the digits replace 不限 instead of following it. A
  // single label contains 2999, so the locator below finds exactly one row.
  await userEvent.keyboard('2999');
  await expect.element(screen.getByRole('option')).toHaveTextContent('第 2999 項');
  await userEvent.keyboard('{Enter}');
  await screen.getByLabelText('清除').click();
  await expect.element(field).toHaveValue('不限');
  expect(reported.mock.calls).toEqual([[2999], ['']]);
});

test('screen readers get only groups with a name, and the note is always visible below the rows', async () => {
  // The values start at 10 to stay clear of 1 to 3 in `options`. The last row therefore has the
  // value 39 but the label 第 29 項.
  const many = Array.from({ length: 30 }, (_, value) => ({ value: value + 10, label: `第 ${value} 項` }));
  const screen = await render(<Field options={[...options, ...many]} note="只有管理員能改" />);
  await screen.getByRole('combobox').click();
  await expect.element(screen.getByRole('option', { name: '每天' })).toHaveFocus();
  // The rows without a group must not add a nameless one.
  expect(document.querySelectorAll('[role=group]')).toHaveLength(1);
  await expect.element(screen.getByRole('group', { name: '常用' })).toBeVisible();
  await expect.element(screen.getByRole('option', { name: '每週' })).toHaveAccessibleDescription('週一早上');
  const note = await screen.getByText('只有管理員能改').findElement();
  const before = note.getBoundingClientRect().bottom;
  await userEvent.keyboard('{End}');
  await expect.element(screen.getByRole('option', { name: '第 29 項' })).toBeInViewport();
  // End has scrolled the rows to the last one, and the note must not have moved with them.
  expect(note.getBoundingClientRect().bottom).toBe(before);
  await userEvent.keyboard('{Escape}');
});

test('inside of an input group, the group keeps the focus colour while the list is open', async () => {
  const screen = await render(
    <InputGroup>
      <Field />
      <TextInput aria-label="單號" />
    </InputGroup>,
  );
  const trigger = screen.getByRole('combobox');
  const group = screen.container.firstElementChild!;
  // The group draws the border, so the trigger must have none of its own.
  expect(getComputedStyle(await trigger.findElement()).borderTopWidth).toBe('0px');
  // Read as a string before the list opens, because a computed style object is live and would show
  // the later state.
  const atRest = getComputedStyle(group).outlineStyle;
  await trigger.click();
  await expect.element(screen.getByRole('option', { name: '每天' })).toHaveFocus();
  expect([atRest, getComputedStyle(group).outlineStyle]).toEqual(['none', 'solid']);
  await userEvent.keyboard('{Escape}');
});
