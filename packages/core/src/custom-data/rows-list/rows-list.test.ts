/*
 * Checks how the scope and query of a rows list become the query string of a request, and how a
 * batch of rows is parsed. The client from the test kit records each request and leaves it open
 * until the test answers it, so the URL can be compared first. Batches, groups and statistics are
 * covered, since they build their parameters with the same helpers.
 */
import { handHttp } from '@velmora/test-kit/hand-http';
import { expect, test } from 'vitest';
import type { RowState } from '../../custom-table/row-filter/row-state';
import { readColumnStatistics, readGroupBatch, readRowBatch, readRowGroups } from './rows-list-requests';
import type { RowsQuery, RowsScope } from './rows-query';

const view: RowState = 'rows';
const grouped = { group_field: '7', group_order: 'desc', skip: ['none'], statistics: true } as const;

// The cases cover what is left out or takes precedence. An empty list of Board Views adds no
// parameter; `orders` wins over `order`, which is used only when `orders` is null; " 書 " is sent
// trimmed, while a blank search and `statistics: false` are not sent.
test.each<[RowsScope | undefined, RowsQuery & { offset?: number }, string]>([
  [undefined, {}, 'view=rows&offset=0'],
  [
    { board_views: ['a', 'b'] },
    { grid: 'board' },
    'view=rows&board_views[]=a&board_views[]=b&grid=board&offset=0',
  ],
  [
    { dataset_view: 'v' },
    {
      orders: [{ key: '7', direction: 'desc' }],
      order: { order_by: 'title', order_direction: 'asc' },
      filter: { filters: { 12: { any: ['x', 'y'] }, title: { contains: '茶' } } },
      search: ' 書 ',
      offset: 100,
      statistics: true,
      withContent: true,
    },
    'view=rows&dataset_view=v&orders[0][key]=7&orders[0][direction]=desc&filters[12][any][0]=x' +
      '&filters[12][any][1]=y&filters[title][contains]=茶&search=書&offset=100&statistics=1&with_content=1',
  ],
  [
    { calendar_views: ['c'] },
    {
      orders: null,
      order: { order_by: 'updated_at', order_direction: 'desc' },
      filter: { view_filters: { c: { 3: { is: 'on' } } } },
      search: '  ',
      statistics: false,
    },
    'view=rows&calendar_views[]=c&order_by=updated_at&order_direction=desc&view_filters[c][3][is]=on&offset=0',
  ],
])('the request for the rows of %j with %j', async (scope, query, sent) => {
  const { http, requests } = handHttp();
  const read = readRowBatch(http, view, scope, query);
  // Decoded so that the expected text can show brackets and Chinese characters as they are.
  expect(decodeURIComponent(requests.at(0).args[0])).toBe(`/custom-data/api/rows?${sent}`);
  // The second row has no id, so it is dropped from `rows` but still counted in `sentRows`: 2
  // sent, 1 kept. The numeric id becomes text, and the missing total becomes null.
  await requests.at(0).answer({ data: [{ id: 1, custom_table_id: 't' }, { title: 'without an id' }] });
  expect(await read).toEqual({ rows: [expect.objectContaining({ id: '1' })], sentRows: 2, rowCount: null });
});

test('one request reads the first rows of all groups, and another the next rows of one group', async () => {
  const { http, requests } = handHttp();
  // These three are never answered, so their promises stay pending and only the URLs are compared.
  void readRowGroups(http, view, { dataset_view: 'v' }, grouped);
  void readGroupBatch(http, view, { dataset_view: 'v' }, grouped, 'key:x', 25);
  void readColumnStatistics(http, 'v', { view: 'trash', filter: null });
  // Both group requests must start with the same parameters, so that the next batch continues the
  // same list.
  const common = 'view=rows&dataset_view=v&group_field=7&group_order=desc&skip[]=none&statistics=1';
  expect(requests.calls.map(({ args }) => decodeURIComponent(args[0]))).toEqual([
    `/custom-data/api/rows/groups?${common}`,
    `/custom-data/api/rows/group?${common}&group=key:x&offset=25`,
    '/custom-data/api/rows/statistics?view=trash&dataset_view=v',
  ]);
});
