/*
 * Checks the table controls in a real browser by comparing outlines of the document, in which `|`
 * marks the caret, and by measuring elements on the screen. The tests cover adding and deleting
 * rows and columns, merging cells, the read-only state and resizing a column while a second editor
 * changes the same table.
 */
import { caretAfter, outlineOf, positionOf } from '@velmora/test-kit/editor/body-outline';
import { drawEditor } from '@velmora/test-kit/editor/draw-editor';
import { drawWithColleague } from '@velmora/test-kit/editor/draw-with-colleague';
import { afterEach, expect, test } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';

// Keeps a pointer left over a table from affecting the next test.
afterEach(() => userEvent.unhover(document.body));

const content =
  '<p>top</p><table><tr><td>A</td><td>B</td></tr><tr><td>C</td><td>D</td></tr></table><p>end</p>';
const button = (name: string) => page.getByRole('button', { name });

test('the buttons add at the end of the table and delete at the caret', async () => {
  const { editor } = await drawEditor({ content });
  caretAfter(editor, 'A');
  await button('新增欄').click();
  await button('新增列').click();
  // The caret is in the first cell, yet the new column and the new row both stand at the end of
  // the table.
  expect(outlineOf(editor, true)[1]).toBe('table(row(A|; B; ); row(C; D; ); row(; ; ))');
  await button('刪除這一欄').click();
  caretAfter(editor, 'D');
  await button('刪除這一列').click();
  // Without the first column, the rows are B, D and an empty one, each with an empty second cell.
  // Deleting the row of D leaves two.
  expect(outlineOf(editor)[1]).toBe('table(row(B; ); row(; ))');
  await button('刪除整個表格').click();
  expect(outlineOf(editor)).toEqual(['top', 'end']);
  await expect.element(button('新增欄')).not.toBeInTheDocument();
  expect(editor.view.hasFocus()).toBe(true);
});

test('the button for merging stands right above the selected cells', async () => {
  const { editor } = await drawEditor({ content });
  caretAfter(editor, 'C');
  // The click with Shift extends the selection from the caret in C to D, so both cells of the
  // second row are selected.
  await page.getByText('D', { exact: true }).click({ modifiers: ['Shift'] });
  await expect.element(button('合併儲存格')).toBeVisible();
  const { top } = (await page.getByText('C', { exact: true }).findElement()).getBoundingClientRect();
  // The top of the button is 30 pixels above the top of C, within half a pixel.
  expect(top - (await button('合併儲存格').findElement()).getBoundingClientRect().top).toBeCloseTo(30, 0);
});

test('two selected cells can be merged and written on, and a read-only table has no buttons', async () => {
  const { editor, redraw } = await drawEditor({ content });
  caretAfter(editor, 'A');
  await expect.element(button('新增欄')).toBeVisible();
  await expect.element(button('合併儲存格')).not.toBeInTheDocument();
  await page.getByText('B', { exact: true }).click({ modifiers: ['Shift'] });
  await button('合併儲存格').click();
  await userEvent.keyboard('x');
  // The merged cell keeps the contents of both cells, and the typed letter lands after B.
  expect(outlineOf(editor)[1]).toBe('table(row(A, Bx); row(C; D))');
  await redraw({ editable: false });
  await expect.element(button('新增欄')).not.toBeInTheDocument();
});

test('a column can be resized while a colleague types in its table, and others after the colleague has deleted it', async () => {
  const { colleague } = await drawWithColleague(content);
  const cell = (words: string) => page.getByRole('cell', { name: words }).findElement();
  const widthOf = async (words: string) => Math.round((await cell(words)).getBoundingClientRect().width);
  // Drags the right edge of a cell and runs `change` while the mouse button is down. The pointer
  // first comes to the edge from inside the cell. It presses at `right - 2` and lets go at `right
  // + 38`, so the column should grow by 40 pixels.
  async function dragEdgeOf(words: string, change: () => void): Promise<void> {
    const { right, top } = (await cell(words)).getBoundingClientRect();
    const moveTo = (x: number) => commands.moveMouse(x / innerWidth, (top + 10) / innerHeight, 4);
    await moveTo(right - 20);
    await moveTo(right - 2);
    await commands.setMouseButton('down');
    await moveTo(right + 8);
    change();
    await moveTo(right + 38);
    await commands.setMouseButton('up');
  }

  const before = await widthOf('B');
  // Both positions are computed before the chain runs. C comes later in the document, so inserting
  // there first leaves the position of A valid.
  await dragEdgeOf('B', () =>
    colleague
      .chain()
      .insertContentAt(positionOf(colleague, 'C'), 'x')
      .insertContentAt(positionOf(colleague, 'A'), 'x')
      .run(),
  );
  expect(await widthOf('B')).toBe(before + 40);

  caretAfter(colleague, 'B');
  // The column disappears in the middle of its own resize. The drag after it shows that the
  // remaining column can still be resized by the full 40 pixels.
  await dragEdgeOf('B', () => colleague.commands.deleteColumn());
  const left = await widthOf('xA');
  await dragEdgeOf('xA', () => {});
  expect(await widthOf('xA')).toBe(left + 40);
});
