/*
 * Drives the single select in a real browser: filtering, picking, options that arrive late, long
 * lists, compositions of an input method, and its place in a form, a dialog and an input group.
 * `Field` keeps the value between renders, so a pick comes back as `value` and changes the label
 * in the input. The helpers read the document at each call. Where a change may come later than the
 * key or press that causes it, the tests poll.
 */
import type { MaybePicked, PickerOption } from '@velmora/core/form/picker-option';
import { limitHeldKeys } from '@velmora/core/web/keyboard/limit-held-keys';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { useReportedValue } from '@velmora/test-kit/use-reported-value';
import { withMotion } from '@velmora/test-kit/with-motion';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ModalShell } from '../../modal/modal-shell';
import { ComboboxSelect, type ComboboxSelectProps } from './combobox-select';
import { InputGroup } from '../input-group';

withMotion();

/**
 * 林 is in three labels, one of them disabled, and 王潔 is the one without it. The hints are found
 * only with `searchHints`.
 */
const people: PickerOption[] = [
  { value: 0, label: '林雨晴', hint: 'yu@velmora.example' },
  { value: 1, label: '林宇', hint: 'lin@velmora.example', disabled: true },
  { value: 2, label: '王潔', hint: 'jie@velmora.example' },
  { value: 3, label: '陳林', hint: 'chen@velmora.example' },
];

/**
 * Values count from 0 and labels from 1, so value 300 has the label 第 301 項.
 */
const many = (count: number): PickerOption[] =>
  Array.from({ length: count }, (_, at) => ({ value: at, label: `第 ${at + 1} 項` }));

function Field({
  start = null,
  reported,
  ...rest
}: Partial<ComboboxSelectProps> & { start?: MaybePicked; reported?: (value: MaybePicked) => void }) {
  const [value, change] = useReportedValue<MaybePicked>(start, reported);
  return <ComboboxSelect options={people} aria-label="負責人" {...rest} value={value} onChange={change} />;
}

const list = () => document.querySelector<HTMLElement>('[role=listbox]');
const rows = () => [...document.querySelectorAll('[role=option]')].map((row) => row.textContent);
const highlighted = () => document.querySelector('[data-highlighted]')?.textContent ?? null;

test('typed text filters the list, a pick closes it, and the next keystroke starts a new search', async () => {
  const reported = vi.fn();
  const searched = vi.fn();
  const screen = await render(<Field reported={reported} onSearch={searched} searchHints />);
  const box = screen.getByRole('combobox');
  await box.click();
  expect(rows()).toHaveLength(4);
  await userEvent.keyboard('林');
  expect(rows()).toHaveLength(3);
  // The filtered rows are 林雨晴, 林宇 and 陳林. The highlight starts at the first, and the move skips
  // 林宇, which is disabled.
  await userEvent.keyboard('{ArrowDown}');
  expect(highlighted()).toContain('陳林');
  await userEvent.keyboard('{Enter}');
  expect(list()).toBeNull();
  await expect.element(box).toHaveFocus();
  await expect.element(box).toHaveValue('陳林');
  // The picked label is replaced, not extended, by the first letter. jie@ is only in the hint of
  // 王潔, so the one row also proves that hints are searched.
  await userEvent.keyboard('jie@');
  await expect.element(box).toHaveValue('jie@');
  expect(rows()).toHaveLength(1);
  await userEvent.keyboard('{Enter}');
  expect(reported.mock.calls).toEqual([[3], [2]]);
  // The first entry comes from mounting, before any typing. Each later empty text comes from a
  // pick, which closes the list and ends the search. Opening the list adds no entry, because the
  // search stays empty.
  expect(searched.mock.calls.map(([words]) => words as string)).toEqual([
    '',
    '林',
    '',
    'j',
    'ji',
    'jie',
    'jie@',
    '',
  ]);
});

test('Enter takes the first option that arrives for the typed words, unless the person has moved to another one', async () => {
  const reported = vi.fn();
  const field = (options: PickerOption[]) => (
    <Field reported={reported} options={options} fetchesOptions onSearch={() => {}} />
  );
  const screen = await render(field([]));
  await screen.getByRole('combobox').click();
  // The list is open but has no rows, so Enter finds no option at the highlighted index and
  // reports nothing.
  await userEvent.keyboard('林{Enter}');
  expect(reported).not.toHaveBeenCalled();
  await screen.rerender(field([{ value: 7, label: '林宇' }]));
  // The first enabled value changed from none to 7 while the search was 林, so the highlight was
  // set to it without any key.
  await userEvent.keyboard('{Enter}');
  expect(reported.mock.calls).toEqual([[7]]);

  await screen.getByRole('combobox').click();
  await userEvent.keyboard('林');
  await screen.rerender(field([7, 8].map((value) => ({ value, label: `林 ${value}` }))));
  // The highlight moves from 7 to 8, and now counts as moved by the person.
  await userEvent.keyboard('{ArrowDown}');
  await screen.rerender(field([6, 7, 8].map((value) => ({ value, label: `林 ${value}` }))));
  // Option 6 has arrived in front, so 8 went from index 1 to index 2. The highlight follows the
  // option: keeping the index would pick 7, and starting again at the first would pick 6.
  await userEvent.keyboard('{Enter}');
  expect(reported.mock.calls.at(-1)).toEqual([8]);
});

test('every press on the picked label selects it, so that typing starts a new search', async () => {
  const screen = await render(<Field start={2} />);
  const box = screen.getByRole('combobox');
  await box.click();
  await screen.getByRole('option', { name: '陳林' }).click();
  // The field already has the focus here, so selecting the label only when the focus arrives would
  // not be enough.
  await box.click();
  await userEvent.keyboard('王');
  await expect.element(box).toHaveValue('王');
  await userEvent.keyboard('{Escape}');
  // Without the focus, the next press both focuses the input and puts the caret into the text. The
  // label must still end up selected.
  (document.activeElement as HTMLElement).blur();
  await box.click({ position: { x: 16, y: 10 } });
  await userEvent.keyboard('王');
  await expect.element(box).toHaveValue('王');
  await userEvent.keyboard('{Escape}');
  // The second press of a double click comes when the list is already open, and must not leave the
  // caret or a partial selection in the label.
  await box.dblClick();
  await userEvent.keyboard('林');
  await expect.element(box).toHaveValue('林');
  expect(rows()).toHaveLength(3);
});

test('text without a match is discarded, and the next Enter submits the form', async () => {
  const reported = vi.fn();
  const submitted = vi.fn((event: { preventDefault: () => void }) => event.preventDefault());
  const screen = await render(
    <form onSubmit={submitted}>
      <Field start={2} reported={reported} />
    </form>,
  );
  const box = screen.getByRole('combobox');
  await box.click();
  await userEvent.keyboard('沒有這個人');
  await expect.element(screen.getByText('沒有符合的選項')).toBeVisible();
  // While the list is open, the field prevents the default action of Enter even if there is no row
  // to pick, so the form is not submitted.
  await userEvent.keyboard('{Enter}');
  expect(submitted).not.toHaveBeenCalled();
  // Closing discards the typed text and puts the picked label back. With the list closed, the
  // field leaves Enter to the browser, which submits the form.
  await userEvent.keyboard('{Escape}');
  await expect.element(box).toHaveValue('王潔');
  await userEvent.keyboard('{Enter}');
  expect(submitted).toHaveBeenCalledOnce();
  expect(reported).not.toHaveBeenCalled();
});

test('the Enter that picks an option does not also submit the form while it is held down', async () => {
  const reported = vi.fn();
  const submitted = vi.fn((event: { preventDefault: () => void }) => event.preventDefault());
  const screen = await render(
    <form onSubmit={submitted}>
      <Field reported={reported} />
    </form>,
  );
  onTestFinished(limitHeldKeys());
  await screen.getByRole('combobox').click();
  // The first key event picks and closes the list. A repeated one would then meet a closed list,
  // and the browser would submit the form with it.
  await userEvent.keyboard('{Enter>4}{/Enter}');
  expect(reported).toHaveBeenCalledOnce();
  expect(submitted).not.toHaveBeenCalled();
});

test('in a long list only the visible rows are rendered, and End shows the last one', async () => {
  const screen = await render(<Field options={many(500)} start={300} />);
  await screen.getByRole('combobox').click();
  await expect.poll(highlighted).toBe('第 301 項');
  await expect.element(screen.getByRole('option', { name: '第 301 項' })).toBeInViewport({ ratio: 0.9 });
  // The limit is far below 500, so it fails if the rows outside the visible part are rendered as
  // well.
  expect(rows().length).toBeLessThanOrEqual(21);

  await userEvent.keyboard('{End}');
  await expect.poll(highlighted).toBe('第 500 項');
  // 500 rows of 32 px are 16,000 px high, and 15,744 is 256 px less, which is the height of eight
  // rows.
  expect(list()!.scrollTop).toBe(15_744);
  const last = screen.getByRole('option', { name: '第 500 項' });
  await expect.element(last).toBeInViewport({ ratio: 0.9 });
  // The attribute must name a row that is in the document, so the new last row has to be rendered
  // by now.
  expect((await screen.getByRole('combobox').findElement()).getAttribute('aria-activedescendant')).toBe(
    (await last.findElement()).id,
  );
  expect(rows().length).toBeLessThanOrEqual(21);

  // Scrolling by hand takes the highlighted last row out of the document. The input must then drop
  // `aria-activedescendant`, because the id would refer to nothing.
  list()!.scrollTo({ top: 0 });
  await expect.poll(() => rows()[0]).toBe('第 1 項');
  expect(highlighted()).toBeNull();
  expect((await screen.getByRole('combobox').findElement()).hasAttribute('aria-activedescendant')).toBe(
    false,
  );
  await userEvent.keyboard('499');
  expect(rows()).toEqual(['第 499 項']);
});

test('a list of exactly 100 options renders every row, and scrolls to the picked one', async () => {
  const screen = await render(<Field options={many(100)} start={80} />);
  await screen.getByRole('combobox').click();
  // At this size no row is left out, unlike with the 500 above. The picked row is then in the
  // document from the start, but still has to be scrolled into view.
  expect(rows()).toHaveLength(100);
  await expect.element(screen.getByRole('option', { name: '第 81 項' })).toBeInViewport({ ratio: 0.9 });
});

test('a composition is searched only when it ends, and its keys do not move in the list', async () => {
  const reported = vi.fn();
  const closed = vi.fn();
  const screen = await render(
    <ModalShell title="指派" onClose={closed}>
      <Field reported={reported} />
    </ModalShell>,
  );
  const box = screen.getByRole('combobox');
  // A click would open the list, and the test needs it closed when the composition starts.
  ((await box.findElement()) as HTMLElement).focus();
  await compose('ㄌㄧㄣ');
  await expect.element(box).toHaveValue('ㄌㄧㄣ');
  expect(list()).toBeNull();
  // Outside a composition, ArrowDown would open the closed list. Here both keys belong to the
  // input method.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(list()).toBeNull();
  await endComposing('林');
  await expect.poll(rows).toHaveLength(3);

  await compose('ㄩ');
  // The list is open this time, so each of the three keys would have an effect of its own: move
  // the highlight, pick, or close. The same highlight and the same three rows prove that none did.
  await userEvent.keyboard('{ArrowDown}{Enter}{Escape}');
  expect(highlighted()).toContain('林雨晴');
  expect(rows()).toHaveLength(3);
  await compose('');
  expect(reported).not.toHaveBeenCalled();

  // With the composition emptied, Escape works again. The first one closes only the list, and the
  // dialog gets the second.
  await userEvent.keyboard('{Escape}');
  await expect.poll(list).toBeNull();
  expect(closed).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(closed).toHaveBeenCalledOnce();
});

// A search for 林 would move 陳林 from the fourth row to the third, and remove 王潔. If the list were
// filtered between press and release, the click would miss the row.
test.each(['陳林', '王潔'])(
  'a press on %s during a composition picks it, even if the search would move the row',
  async (name) => {
    const screen = await render(<Field />);
    const box = screen.getByRole('combobox');
    await box.click();
    await compose('林');
    await screen.getByRole('option', { name }).click();
    await expect.poll(list).toBeNull();
    await expect.element(box).toHaveValue(name);
    await expect.element(box).toHaveFocus();
  },
);

test('the caller can search asynchronously', async () => {
  // The effect that calls `onSearch` does not return its result, since React would take a returned
  // promise for a cleanup function. The rows are filtered without waiting for it.
  const onSearch = vi.fn(() => Promise.resolve());
  const screen = await render(<Field onSearch={onSearch as () => void} />);
  await screen.getByRole('combobox').fill('林');
  expect(onSearch).toHaveBeenLastCalledWith('林');
  expect(rows()).toHaveLength(3);
});

test('a disabled row can be neither highlighted nor picked, and a press elsewhere closes the list', async () => {
  const reported = vi.fn();
  const screen = await render(
    <>
      <Field start={0} reported={reported} />
      <p style={{ marginTop: 300 }}>別處</p>
    </>,
  );
  await screen.getByRole('combobox').click();
  await screen.getByRole('option', { name: '王潔' }).hover();
  // `force` sends the press although the row is disabled. The pointer also moves over the row, and
  // the highlight must stay on 王潔.
  await screen.getByRole('option', { name: '林宇' }).click({ force: true });
  expect(highlighted()).toContain('王潔');
  expect(reported).not.toHaveBeenCalled();
  await screen.getByText('別處').click();
  await expect.poll(list).toBeNull();
});

test('the × button clears and neither opens nor closes the list, and Tab closes it', async () => {
  const reported = vi.fn();
  const screen = await render(
    <>
      <Field start={0} clearable reported={reported} />
      <button>下一個</button>
    </>,
  );
  const box = screen.getByRole('combobox');
  await box.click();
  await screen.getByLabelText('清除').click();
  expect(reported).toHaveBeenLastCalledWith(null);
  await expect.element(box).toHaveValue('');
  await expect.element(box).toHaveFocus();
  expect(list()).not.toBeNull();
  // The focus is back in the input, so one Tab must reach the next button without a stop inside
  // the field.
  await userEvent.keyboard('{Tab}');
  await expect.element(screen.getByText('下一個')).toHaveFocus();
  await expect.poll(list).toBeNull();
});

test('a field whose options are loaded later is enabled, and shows the label once it is known', async () => {
  const field = (options: PickerOption[]) => <Field start={2} options={options} fetchesOptions />;
  const screen = await render(field([]));
  const box = screen.getByRole('combobox');
  await expect.element(box).toBeEnabled();
  await screen.rerender(field(people));
  await expect.element(box).toHaveValue('王潔');
  // Without `fetchesOptions`, an empty list means that there is nothing to pick, so the same field
  // is now disabled.
  await screen.rerender(<Field options={[]} />);
  await expect.element(box).toBeDisabled();
});

test('in a group, the field is a part without its own border', async () => {
  const screen = await render(
    <InputGroup>
      <Field />
    </InputGroup>,
  );
  const anchor = screen.container.querySelector('[data-test=combobox-anchor]')!;
  expect(getComputedStyle(anchor).borderTopWidth).toBe('0px');
});
