/*
 * Checks how pathnames are read into page addresses and how addresses are written back as
 * pathnames. The table runs the reader alone for one page, a separate test covers the page that
 * refuses a row without a view, and the last one sends addresses through both directions.
 */
import { expect, test } from 'vitest';
import { pagePath, readPagePath } from './page-path';

const page = (pickId: string | null, rowId: string | null = null) => ({ kind: 'page', pickId, rowId });
const redirect = (to: string) => ({ kind: 'redirect', to });

// Only one trailing slash is forgiven. `/board/v1//` still has an empty part after the last one is
// dropped, so it goes to `/board`.
test.each([
  ['/board', page(null)],
  ['/board/v1', page('v1')],
  ['/board/data', page('data')],
  ['/board/setting', page('setting')],
  ['/board/data/r1', page(null, 'r1')],
  ['/board/v1/data/r1', page('v1', 'r1')],
  ['/board/setting/v1', { kind: 'setting', viewId: 'v1' }],
  ['/board/%E6%9B%B8%2F1', page('書/1')],
  ['/board/', redirect('/board')],
  ['/board/v1/data/r1/', redirect('/board/v1/data/r1')],
  ['/board//v1', redirect('/board')],
  ['/board/v1//', redirect('/board')],
  ['/board/a/b/c', redirect('/board')],
  ['/board/a/b', redirect('/board')],
  ['/board/v1/data/r1/x', redirect('/board')],
  ['/board/100%', redirect('/board')],
  ['/Board', { kind: 'none' }],
  ['/boards', { kind: 'none' }],
  ['/calendar', { kind: 'none' }],
  ['board', { kind: 'none' }],
])('%s is read as an address of the 看板', (path, expected) => {
  expect(readPagePath('board', path)).toEqual(expected);
});

test('the dataset has no address for a row without a view', () => {
  expect(readPagePath('dataset', '/dataset/data/r1')).toEqual(redirect('/dataset'));
  // The lost row is detected before the slash, so one redirect is enough.
  expect(readPagePath('dataset', '/dataset/data/r1/')).toEqual(redirect('/dataset'));
  expect(readPagePath('dataset', '/dataset/v1/data/r1')).toEqual(page('v1', 'r1'));
  expect(pagePath('dataset', { pickId: null, rowId: 'r1' })).toBe('/dataset');
});

test('an address that was made for a view and a row is read back correctly', () => {
  // Without encoding, the slash in `a/b` would split the id into two parts.
  for (const address of [page('a/b', '100% 書?#'), page('..a', null), page(null, 'data'), page(null)]) {
    expect(readPagePath('calendar', pagePath('calendar', address))).toEqual(address);
  }
});
