/*
 * Checks in a browser how form controls treat content that does not fit: a number below the range,
 * pairs without a name, and a word wider than its form. The key-value test needs an owner that
 * feeds each reported value back, because the rows must outlive their own report and give way only
 * to a value from elsewhere.
 */
import type { KeyValuePairs } from '@velmora/core/form/key-value-rows';
import { useReportedValue } from '@velmora/test-kit/use-reported-value';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Label } from './label';
import { KeyValueInput } from './text-box/key-value-input';
import { Slider } from './slider';
import { StatusText } from './status-text';

test('a slider shows a value outside of its range at the nearest end, and reports only a move', async () => {
  const moved = vi.fn();
  const screen = await render(<Slider value={5} onChange={moved} min={10} max={200} label="大小" />);
  const thumb = screen.getByRole('slider', { name: '大小' });
  await expect.element(thumb).toHaveAttribute('aria-valuenow', '10');
  expect(moved).not.toHaveBeenCalled();
  (await thumb.findElement()).focus();
  // The move starts from the end that is shown: 10 and one step make 11, while a start from the
  // value 5 would have given 6.
  await userEvent.keyboard('{ArrowRight}');
  expect(moved).toHaveBeenCalledExactlyOnceWith(11);
});

test('incomplete pairs of a key-value input stay while the complete ones are reported, and go when a new value is shown', async () => {
  const reported = vi.fn();
  function Owner() {
    const [value, change] = useReportedValue<KeyValuePairs>(null, reported);
    return (
      <>
        <KeyValueInput value={value} onChange={change} />
        <button onClick={() => change({ Accept: 'text' })}>另一個</button>
      </>
    );
  }
  const screen = await render(<Owner />);
  const boxes = () =>
    screen
      .getByRole('textbox')
      .elements()
      .map((box) => (box as HTMLInputElement).value);

  await screen.getByText('新增一列').click();
  await screen.getByText('新增一列').click();
  expect(reported).not.toHaveBeenCalled();
  // A space would press the button again if that still had the focus.
  await userEvent.keyboard('b c');
  // The boxes come in pairs, name before value, so the typed text is in the name of the second
  // row: adding a row has moved the focus there.
  expect(boxes()).toEqual(['', '', 'b c', '']);
  await screen.getByPlaceholder('名稱').last().fill('');
  await screen.getByPlaceholder('名稱').first().fill(' a ');
  await screen.getByPlaceholder('值').first().fill('1 ');
  // The reported name loses the spaces at its ends and the value keeps its own, while both boxes
  // still show what was typed.
  expect(reported).toHaveBeenLastCalledWith({ a: '1 ' });
  expect(boxes()).toEqual([' a ', '1 ', '', '']);

  await screen.getByPlaceholder('名稱').first().fill('');
  // Once no row has a name, the report is null and not an empty object, yet the value "1 " stays
  // in its box.
  expect(reported).toHaveBeenLastCalledWith(null);
  expect(boxes()).toEqual(['', '1 ', '', '']);
  await screen.getByLabelText('移除第 1 列').click();
  expect(boxes()).toEqual(['', '']);

  await screen.getByText('另一個').click();
  expect(boxes()).toEqual(['Accept', 'text']);
});

test('a long word in a title or a status wraps, and does not make its form wider', async () => {
  const word = 'Quarterly_inventory_reconciliation_of_all_branches';
  const { container } = await render(
    <div style={{ width: 200, overflow: 'auto' }}>
      <Label label={word} required />
      <div className="flex">
        <StatusText tone="error">{word}</StatusText>
      </div>
    </div>,
  );
  const form = container.firstElementChild!;
  expect(form.scrollWidth).toBe(form.clientWidth);
});
