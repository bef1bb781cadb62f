import { HttpError } from '../http/http-client';
import { systemTimers } from '../time/timers';
import { expect, test } from 'vitest';

import { cellText, pointsText } from './cell-text';
import {
  canClearQuery,
  clearedQuery,
  EMPTY_LIST_QUERY,
  type ListQuery,
  withFilter,
  withNextOrder,
  withSearch,
} from './list-query';
import { parseListQuery, searchWithListQuery } from './list-query-address';
import { readList, sendRowCall } from './list-requests';
import { placeReasons } from './place-reasons';

// The last three digits become the decimals, without zeros at the end: -1920 gives 1 and "920",
// shown as -1.92. For 1000 nothing is left of "000", so the point is dropped too.
test.each([
  [0, '0'],
  [3, '0.003'],
  [120, '0.12'],
  [1000, '1'],
  [1001, '1.001'],
  [-5, '-0.005'],
  [-1920, '-1.92'],
  [1_000_000, '1,000'],
])('%i thousandths of a point are shown as %s', (amount, text) => expect(pointsText(amount)).toBe(text));

// A missing value is a dash, but 0 is a real amount. New York is four hours behind UTC in July and
// five in January, so both summer and winter time are covered.
test.each([
  ['points', null, '—'],
  ['points', 0, '0'],
  ['points', '1200', '1.2'],
  ['number', undefined, '—'],
  ['number', '', '—'],
  ['number', 1234.56789, (1234.568).toLocaleString()],
  // The tests run in the time zone of New York.
  ['datetime', '2026-07-15T08:00:00Z', '2026-07-15 04:00:00'],
  ['datetime', Date.UTC(2026, 0, 2, 5), '2026-01-02 00:00:00'],
  ['datetime', '第 1 次', '第 1 次'],
  ['colour', 7, '7'],
  ['text', '報價\u202Excod.exe', '報價[U+202E]xcod.exe'],
])('a cell of the type %s with %j shows %s', (type, value, text) => expect(cellText(type, value)).toBe(text));

test('an error is shown under the first filter that its key names', () => {
  const reasons = {
    'filter.day.from': ['a'],
    filter: ['b'],
    'filter.day': ['c'],
    'filter.days': ['d'],
    page: ['e'],
  };

  // `day` comes first in the list, so it also takes the error for `day.from`. `filter.days` merely
  // begins with the same letters and stays in `rest`.
  expect(placeReasons(reasons, ['day', 'day.from'])).toEqual({
    byFilter: { day: ['a', 'c'] },
    rest: ['b', 'd', 'e'],
  });
});

/**
 * Holds what is easily lost in an address: a key with a dot, a range with an open end, and a
 * search with a space and "&".
 */
const QUERY: ListQuery = {
  filters: { 'a.b': '7', day: { from: '2026-11-01', to: '' } },
  search: '鑰 &匙',
  sort: '-name',
  page: 3,
};

test('a query can be stored in the address of the page, beside another list and unknown keys', () => {
  const others = '?tab=1&tokens.page=2';
  const search = searchWithListQuery('/api/apps', others, QUERY);

  expect(parseListQuery('/api/apps', search)).toEqual(QUERY);
  expect(parseListQuery('/api/tokens', search)).toEqual({ ...EMPTY_LIST_QUERY, page: 2 });
  expect(searchWithListQuery('/api/apps', search, EMPTY_LIST_QUERY)).toBe(others);
  // A page must be a whole number above 1, otherwise it is read as 1. A filter with an empty value
  // is dropped.
  expect(parseListQuery('/api/apps', '?apps.page=-1.5&apps.filter.x=')).toEqual(EMPTY_LIST_QUERY);
});

test('changes of the filter, the search or the order return to the first page', () => {
  expect(withFilter(QUERY, 'day', { from: '', to: '' })).toEqual({
    ...QUERY,
    filters: { 'a.b': '7' },
    page: 1,
  });
  expect(withSearch(QUERY, '門')).toMatchObject({ search: '門', page: 1 });
  // A space at the end does not make a new search, so the page stays at 3.
  expect(withSearch(QUERY, `${QUERY.search} `).page).toBe(3);
  // The default order is `-name`. From `name` the click leads to `-name`, which is stored as null
  // because it is the default.
  expect(['-name', 'name', 'size'].map((used) => withNextOrder(QUERY, 'name', used, '-name').sort)).toEqual([
    'name',
    null,
    'name',
  ]);
});

test('clearing the filters keeps the order, unless the site refused the query', () => {
  const sorted = clearedQuery(QUERY, false);

  expect(sorted).toEqual({ ...EMPTY_LIST_QUERY, sort: '-name' });
  // The order that is left can be cleared only after a refusal, since it may be the cause.
  expect([canClearQuery(sorted, false), canClearQuery(sorted, true)]).toEqual([false, true]);
  expect(clearedQuery(sorted, true)).toEqual(EMPTY_LIST_QUERY);
});

// Only the path and the query of a URL are used, so another host in it has no effect. The slash
// before "@" keeps the text after it from being read as a host name.
test.each([
  ['/api/apps/1?all=1', '/api/apps/1?all=1'],
  ['https://elsewhere.example/api/apps/1', '/api/apps/1'],
  ['@elsewhere.example/x', '/@elsewhere.example/x'],
])('the request to %s goes to the site', async (url, path) => {
  const sent: string[] = [];
  const send = async (to: string) => new Response(String(sent.push(to)));

  await sendRowCall(
    { send, json: send, timers: systemTimers },
    { key: 'delete', method: 'delete', url, values: {}, confirm: null },
  );
  expect(sent).toEqual([path]);
});

test('a refused query shows its reasons and the filters, and any other refusal rejects', async () => {
  const table = { columns: [], filters: [], empty_text: '還沒有變數。', default_order: 'name' };
  const errors = { 'filter.day': ['不是日期。'] };
  // `json` rejects with the chosen status and body, and `readList` has to tell from the body
  // whether the query was refused.
  const answering = (status: number, body: object) => ({
    send: async () => Response.json(null),
    json: () => Promise.reject(new HttpError(status, '', body)),
    timers: systemTimers,
  });
  const read = (status: number, body: object) =>
    readList(answering(status, body), '/settings/api/variables', EMPTY_LIST_QUERY);
  // The body names no `outcome`, which `readList` adds. The 403 below has neither `table` nor
  // `errors`, so its own error comes through.
  expect(await read(422, { table, errors })).toMatchObject({ outcome: 'refusal', errors });
  await expect(read(403, { message: '你不能看這份清單。' })).rejects.toMatchObject({ status: 403 });
});
