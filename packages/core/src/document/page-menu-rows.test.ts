/*
 * Checks which menu rows can be chosen for different rights, page states and connections, and how
 * a title becomes the file name of an export.
 */
import { pageRow } from '@velmora/test-kit/document/page-records';
import { expect, test } from 'vitest';
import { pageMenuRows, pageMenuStateOf } from './page-menu-rows';
import { exportFileName } from './transfer/transfer-format';
import type { SidebarPageRow } from './tree/page-rows';

const SETTINGS = { wideMode: false, smallText: false, keptOffline: false };
/**
 * Returns a function for each handler name except these two. Their rows are then left out, the
 * first group is empty, and the expected texts start at `copy-md` without a divider.
 */
const WITHOUT_STAR_AND_SHARE = new Proxy(
  {},
  { get: (_run, name) => (name === 'toggleFavorite' || name === 'openShare' ? undefined : () => {}) },
);

// Each expected text lists the keys of the enabled rows, with `|` for a divider. Offline, the text
// ends in `|` because the rows of the last group are disabled but still present, so their divider
// stays.
test.each<[string, Partial<SidebarPageRow>, boolean, string]>([
  [
    'the owner',
    {},
    true,
    'copy-md copy-link move | lock wide small offline | export import duplicate history | archive delete',
  ],
  [
    'a locked page',
    { locked: true },
    true,
    'copy-md copy-link | lock wide small offline | export import duplicate history | archive delete',
  ],
  [
    'a reader',
    { my_role: 'view', can_delete: false },
    true,
    'copy-md copy-link | lock offline | export duplicate history',
  ],
  [
    'an archived page',
    { archived: true },
    true,
    'copy-md copy-link | lock offline | export duplicate history | delete',
  ],
  ['offline', {}, false, 'copy-md copy-link | offline | export |'],
])('the rows that can be chosen: %s', (_name, own, online, expected) => {
  const rows = pageMenuRows(pageMenuStateOf(pageRow('p', own), SETTINGS, online), WITHOUT_STAR_AND_SHARE);
  expect(rows.flatMap((row) => (row.divider ? '|' : row.disabled ? [] : row.key)).join(' ')).toBe(expected);
});

test('the file name of an export never contains a path', () => {
  expect(['../a/b: c', ' ', '計畫'].map((title) => exportFileName(title, 'markdown'))).toEqual([
    'a b  c.md',
    'Untitled.md',
    '計畫.md',
  ]);
});
