/*
 * Checks that a line break inside a title becomes one space while other double spaces stay, and
 * that 50,000 spaces give a much shorter text.
 */
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { expect, test } from 'vitest';
import { rowWordsReader } from './row-words';

test('the words of a row are one line, however many spaces its title has', () => {
  const title: GridColumn = { id: 'title', kind: 'title', label: '', field: null };
  const wordsOf = rowWordsReader([title]);
  // Each call makes a new row object. The reader caches by object, so the second title cannot get
  // the words of the first.
  const read = (words: string) => wordsOf({ title: words } as CustomDataRow);
  expect(read('退潮  之後 \n\n 的海')).toBe('退潮  之後 的海');
  expect(read(' '.repeat(50_000)).length).toBeLessThan(30_000);
});
