/*
 * Checks the row of page links on both sides of the limits where a gap appears, and the clamping
 * of a page number that is too high.
 */
import { expect, test } from 'vitest';
import { pageItems, pagesWithGaps } from './page-items';

test.each([
  [4, 7, '1 2 3 4 5 6 7'],
  [1, 20, '1 2 3 4 5 … 20'],
  [4, 8, '1 2 3 4 5 … 8'],
  [5, 8, '1 … 4 5 6 7 8'],
  [6, 12, '1 … 5 6 7 … 12'],
  [20, 20, '1 … 16 17 18 19 20'],
])('the links on page %i of %i', (page, count, row) => {
  expect(
    pagesWithGaps(page, count)
      .map((item) => item ?? '…')
      .join(' '),
  ).toBe(row);
});

// ceil(41 / 20) gives 3 pages, and min(9, 3) makes page 3 the current one.
test('if the requested page is after the last one, the last page is marked as current', () => {
  expect(pageItems({ total: 41, per_page: 20, current_page: 9, last_page: 3 })).toMatchObject({
    page: 3,
    pageCount: 3,
  });
});
