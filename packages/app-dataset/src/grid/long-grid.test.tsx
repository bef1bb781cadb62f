/*
 * Tests in a real browser how the grid replaces distant rows by placeholders while it scrolls.
 * Each test opens a grid through `openRows`, moves the scroll box by script and polls the page,
 * because lines are rendered some time after a scroll. The tests cover reading in batches, a line
 * that is being edited, finding distant text, and a steady position while scrolling up.
 */
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { openGrid } from '@velmora/test-kit/custom-data/open-grid';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import DatasetApp from '../dataset-app';

/**
 * The wrapped 備註 repeats its filler 0, 4, 8, 12 or 16 times, so that lines differ in height and a
 * reserved height is often wrong. `setting` comes last and can replace any of these defaults.
 */
const openRows = async (count: number, setting: Partial<Parameters<typeof openGrid>[1]> = {}) => {
  const grid = await openGrid(DatasetApp, {
    fields: {
      備註: { type: 'string' },
      標籤: { type: 'string', is_multiple: true },
      金額: { type: 'number' },
    },
    rows: Array.from({ length: count }, (_, at) => ({
      title: `第 ${at + 1} 筆`,
      values: { 備註: `${'很長的備註'.repeat((at % 5) * 4)}${at + 1} 號`, 金額: at },
    })),
    wrapped: ['備註'],
    ...setting,
  });
  await expect.element(page.getByTestId('row-line').first()).toBeVisible();
  return grid;
};

/**
 * Keeps duplicates, so that a row drawn twice can be noticed.
 */
const lineIds = () =>
  [...document.querySelectorAll<HTMLElement>('[data-row-id]')].map(({ dataset }) => dataset.rowId!);
/** Returns the title of the row in the middle of the grid. */
function titleInMiddle(): string | undefined {
  // Over a placeholder the result is undefined, as it has no `row-line`. Polling for a title
  // therefore waits until real lines have reached the middle.
  const { left, top, height } = document
    .querySelector('[data-test=grid-scroll-box]')!
    .getBoundingClientRect();
  const line = document.elementFromPoint(left + 100, top + height / 2)?.closest('[data-test=row-line]');
  return line?.querySelector('[data-column=title]')?.textContent;
}
const held = () =>
  [...document.querySelectorAll<HTMLElement>('[data-far]')].reduce(
    (sum, { dataset }) => sum + Number(dataset.far),
    lineIds().length,
  );

test('250 rows are read while the grid is scrolled, each is shown once, and only those near the view as lines', async () => {
  const { site, connect, tableId, scrollBox, rowIds } = await openRows(250);
  await connect();
  const { customData } = site.services;
  await expect.poll(held).toBe(100);
  expect(lineIds().length).toBeLessThan(60);
  expect(scrollBox().scrollTop).toBe(0);

  // While the second batch is being read, somebody adds a row at the top.
  const batch = await site.hold(rowsListEndpoints.rows, { at: 'response' });
  scrollBox().scrollTop = scrollBox().scrollHeight;
  await batch.arrived();
  await expect.element(page.getByTestId('row-batch-skeleton').first()).toBeVisible();
  // The row must be added before `release`, while the batch is still outstanding. With it there
  // are 251 rows.
  const added = await customData.addRow(tableId, { title: '新的一筆' });
  await batch.release();
  const readMore = async () => {
    scrollBox().scrollTop = scrollBox().scrollHeight;
    await customData.edit(added, { values: { 金額: held() } });
    return held();
  };
  await expect.poll(readMore, { interval: 1500 }).toBe(251);

  // Lines disappear again once they are far away, so the ids are collected over the whole way
  // down.
  const seen = new Set<string>();
  const look = () => {
    for (const id of lineIds()) seen.add(id);
    expect(new Set(lineIds()).size).toBe(lineIds().length);
    return seen.size;
  };
  // The step is less than the height of a block of lines, so that each block is in the middle once.
  for (let top = 0; top < scrollBox().scrollHeight; top += 150) {
    scrollBox().scrollTop = top;
    // Without this wait, `look` could run while a placeholder still fills the view, and the rows
    // there would be missed.
    await expect.poll(titleInMiddle).toBeTruthy();
    look();
  }
  // The last lines never reach the middle.
  await expect.poll(look).toBe(251);
  // The number alone would not tell whether the rows from the start are among those seen.
  expect(rowIds.every((id) => seen.has(id))).toBe(true);

  // Search results are shown from the first row.
  expect(scrollBox().scrollTop).toBeGreaterThan(0);
  await page.getByRole('searchbox').fill('筆');
  await expect.poll(() => scrollBox().scrollTop).toBe(0);
});

test('a row far from the view can be found by its text, and one that is in use stays a line', async () => {
  const { scrollBox, face, rowIds } = await openRows(90);
  const newestFirst = lineIds()[0]!;
  await face(newestFirst, 'title').click();
  await userEvent.keyboard('，還在打');
  // At the assumed 36 px a line, 90 rows take 3240 px, so this goes down about 1620 px. That is
  // beyond the 600 px in which rows are lines anyway, so only its use can keep the first one.
  scrollBox().scrollTop = scrollBox().scrollHeight / 2;
  await expect.poll(titleInMiddle).toBeTruthy();
  expect(lineIds()).toContain(newestFirst);
  await expect
    .element(page.getByTestId('cell-editor').getByRole('textbox'))
    .toHaveValue(expect.stringContaining('還在打'));
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByTestId('cell-editor')).not.toBeInTheDocument();
  // The line may be mounted again before it has the focus back.
  const rowInUse = () => document.activeElement?.closest('[data-row-id]')?.getAttribute('data-row-id');
  await expect.poll(rowInUse).toBe(newestFirst);
  await expect.element(face(newestFirst, 'title')).toHaveFocus();
  await expect.poll(() => scrollBox().scrollTop).toBe(0);

  // This row has no line now, so its title can be found only in the text of a placeholder.
  const far = rowIds.find((id) => !lineIds().includes(id))!;
  expect(far).toBeTruthy();
  // `find` starts from the current selection, so an old one could make it miss rows further up.
  getSelection()!.removeAllRanges();
  // Titles count from 1: the row at index 59 is 第 60 筆.
  const words = `第 ${rowIds.indexOf(far) + 1} 筆`;
  expect((window as unknown as { find(words: string): boolean }).find(words)).toBe(true);
  // The Find Bar scrolls to what it has found.
  scrollBox().scrollTop += getSelection()!.getRangeAt(0).getBoundingClientRect().top - 300;
  await expect.poll(lineIds).toContain(far);
});

test("the visible rows don't move while the lines above them are added and removed", async () => {
  const { scrollBox } = await openRows(90);
  scrollBox().scrollTop = scrollBox().scrollHeight;
  await expect.poll(titleInMiddle).toBeTruthy();
  // This scrolls up over lines with unknown heights.
  for (let step = 0; step < 25; step++) {
    // Picked again in each step, because the last line may have left the middle.
    const title = titleInMiddle()!;
    const line = [...document.querySelectorAll('[data-test=row-line]')].find((each) =>
      each.textContent!.includes(title),
    )!;
    const { top } = line.getBoundingClientRect();
    scrollBox().scrollTop -= 60;
    await nextFrames();
    // The scroll stops at the top: from 40 px it moves only 40, and the check for 60 would fail.
    if (scrollBox().scrollTop === 0) break;
    // Scrolling up by 60 px moves a line down by 60, for example from 200 to 260. If a line above
    // turned out 40 px taller than its reserved space and nothing made up for it, the result would
    // be 40.
    expect(Math.abs(line.getBoundingClientRect().top - top - 60)).toBeLessThan(2);
  }
});
