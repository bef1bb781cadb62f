/*
 * Checks the requests that reading and saving a row send, using hand-made HTTP clients in place of
 * a site. One client logs each request as a line of text and refuses whatever mentions "gone"; the
 * others fail as a lost connection would. The tests compare the order of the requests as well as
 * the results, because the fallback without a view and the search for a lost save both show up as
 * extra requests.
 */
import { expect, test } from 'vitest';
import { HttpError, type HttpClient } from '../../http/http-client';
import type { ViewRef } from '../../table-view/view-ref';
import { readRow, saveFieldValues, updateRow } from './row-requests';

/** A site that knows the row, but not the view "gone". */
function siteWithRow() {
  const sent: string[] = [];
  const json = async (
    path: string,
    options: { method?: string; json?: unknown; headers?: HeadersInit } = {},
  ) => {
    const socketId = new Headers(options.headers).get('X-Socket-ID') ?? '';
    // Logged before the refusal below, so refused tries also appear in `sent`. A GET has neither
    // body nor socket id, and `trim` removes the spaces they would leave at the end.
    sent.push([options.method, path, JSON.stringify(options.json) ?? '', socketId].join(' ').trim());
    if (path.includes('gone') || JSON.stringify(options.json)?.includes('gone'))
      throw new HttpError(404, 'Not Found', null);
    return { id: 'r', custom_table_id: 't' };
  };
  return { http: { json } as unknown as HttpClient, sent };
}

test('each request names the view of the row, and a save also names its own connection, which needs no notification', async () => {
  const { http, sent } = siteWithRow();
  await readRow(http, 'a/b', { kind: 'board', id: 'v' });
  // Without `changedFrom` the values are sent as they are, so no GET precedes this PATCH.
  await saveFieldValues(http, 'r', { 5: null }, '1.2', { kind: 'dataset', id: 'v' });
  expect(sent).toEqual([
    'GET /custom-data/api/rows/a%2Fb?view_kind=board&view_id=v',
    'PATCH /custom-data/api/rows/r/values {"values":{"5":null},"view_kind":"dataset","view_id":"v"} 1.2',
  ]);
});

test('if the view is gone, a row is read and saved without it, but not while the site cannot be reached', async () => {
  const gone: ViewRef = { kind: 'board', id: 'gone' };
  const { http, sent } = siteWithRow();
  expect(await readRow(http, 'r', gone)).toMatchObject({ id: 'r' });
  expect(await saveFieldValues(http, 'r', { 5: 1 }, null, gone)).toMatchObject({ id: 'r' });
  expect(sent).toEqual([
    'GET /custom-data/api/rows/r?view_kind=board&view_id=gone',
    'GET /custom-data/api/rows/r',
    'PATCH /custom-data/api/rows/r/values {"values":{"5":1},"view_kind":"board","view_id":"gone"}',
    'PATCH /custom-data/api/rows/r/values {"values":{"5":1}}',
  ]);
  // Here the row itself is refused and no view was named, so there is nothing to leave out and the
  // error reaches the caller.
  await expect(readRow(http, 'gone', null)).rejects.toThrow(HttpError);

  let tries = 0;
  // The number in the message tells which try failed. A second try without the view would reject
  // with "Failed to fetch 2", which does not contain "1".
  const offline = { json: () => Promise.reject(new TypeError(`Failed to fetch ${++tries}`)) };
  await expect(readRow(offline as unknown as HttpClient, 'r', gone)).rejects.toThrow('1');
});

test('a save whose response is lost is found although the site has trimmed it', async () => {
  const methods: string[] = [];
  const row = { id: 'r', custom_table_id: 't', title: '新的', field_values: { 5: '很新' } };
  const json = async (_: string, { method = 'GET' } = {}) => {
    methods.push(method);
    // Every odd request fails, so each PATCH loses its response and the GET that looks for the
    // saved row succeeds.
    if (methods.length % 2 === 1) throw new TypeError('Failed to fetch');
    return row;
  };
  const http = { json } as unknown as HttpClient;
  // The sent title ends in a space and the stored one does not. The save counts as found only
  // because the comparison ignores that difference.
  expect(await updateRow(http, 'r', { title: '新的 ' })).toMatchObject(row);
  expect(await saveFieldValues(http, 'r', { 5: '很新 ' })).toMatchObject(row);
  expect(methods).toEqual(['PATCH', 'GET', 'PATCH', 'GET']);
});
