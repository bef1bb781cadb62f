/*
 * Sends requests through `call` and `callAt` to a fake client that records them and gives back one
 * fixed JSON answer. The tests then compare the recorded address or options, or the result after
 * its shape was checked. All but the stream test share one GET endpoint, and each run makes its
 * own fake, so `asked[0]` is the request under test.
 */
import * as v from 'valibot';
import { expect, onTestFinished, test, vi } from 'vitest';
import { systemTimers } from '../time/timers';
import { call, callAt, endpoint, numberAsText, rowsOf } from './endpoint';
import { WrongAnswerError } from './request-failures';
import type { HttpClient, HttpSendOptions } from './http-client';

function siteAnswering(answer: unknown) {
  const asked: ({ path: string } & HttpSendOptions)[] = [];
  const send = async (path: string, options?: HttpSendOptions) => {
    asked.push({ path, ...options });
    return Response.json(answer);
  };
  const http: HttpClient = {
    send,
    // Goes through `send`, so a request is recorded whether `call` uses `json` for a declared
    // shape or `send` for a text such as "events".
    json: async (path, options) => (await send(path, options)).json(),
    timers: systemTimers,
  };
  return { http, asked };
}

const listRowsEndpoint = endpoint({
  method: 'GET',
  path: '/tables/:id/rows',
  query: v.object({ page: v.optional(numberAsText), kinds: v.optional(v.array(v.string())) }),
  answer: v.object({ data: rowsOf(v.object({ id: v.string() })) }),
});

test('a parameter is always a single part of the path, and a broken row is left out', async () => {
  // `v.object` drops the undeclared `more`, while the number 2 and null fail the row's shape, so
  // `rowsOf` keeps only "a".
  const { http, asked } = siteAnswering({ data: [{ id: 'a', more: 1 }, { id: 2 }, null] });
  const answer = await call(http, listRowsEndpoint, {
    params: { id: 'a/b?c' },
    query: { page: 2, kinds: ['x'] },
  });
  expect(answer).toEqual({ data: [{ id: 'a' }] });
  expect(asked[0]!.path).toBe('/tables/a%2Fb%3Fc/rows?page=2&kinds%5B%5D=x');
});

test.each([
  ['/tables/t1/rows/', '/tables/t1/rows?page=2'],
  ['https://site.example/tables/t1/rows?view=v1', '/tables/t1/rows?view=v1&page=2'],
  ['https://elsewhere.example/tables/%E8%A1%A8', '/tables/%E8%A1%A8?page=2'],
])('of the address %s from the site, only the path is used', async (address, path) => {
  const { http, asked } = siteAnswering({ data: [] });
  // No `params` are needed, because the address already contains the id. If it has a query too, as
  // "?view=v1" does, the new one is joined with "&".
  await callAt(http, listRowsEndpoint, address, { query: { page: 2 } });
  expect(asked[0]!.path).toBe(path);
});

test.each(['', '.', '..'])('the parameter "%s" is refused before a request is sent', async (id) => {
  const { http, asked } = siteAnswering({ data: [] });
  // The address is built in a default parameter of an async function, so the error arrives as a
  // rejection and not as a throw.
  await expect(call(http, listRowsEndpoint, { params: { id } })).rejects.toThrow(RangeError);
  expect(asked).toEqual([]);
});

test('a response with a wrong shape fails, and the warning names the position but not the value', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  const { http } = siteAnswering({ data: 'secret' });
  await expect(call(http, listRowsEndpoint, { params: { id: 1 } })).rejects.toThrow(WrongAnswerError);
  // Comparing the whole list of calls also proves that there was one warning, with the declared
  // path instead of the real id.
  expect(warn.mock.calls).toEqual([['[site] GET /tables/:id/rows: unexpected response at "data"']]);
});

test('a form can contain texts, lists and files, and a stream of events is returned as a response', async () => {
  const streamEndpoint = endpoint({
    method: 'POST',
    path: '/stream',
    form: v.object({
      text: v.string(),
      note: v.optional(v.string()),
      ids: v.array(v.string()),
      file: v.blob(),
    }),
    whenLost: 'unsure',
    answer: 'events',
  });
  const { http, asked } = siteAnswering(null);
  const file = new File(['x'], 'a.txt');
  const response = await call(http, streamEndpoint, {
    form: { text: '嗨', note: undefined, ids: ['1', '2'], file },
  });
  // The caller must still be able to read the stream, so `call` may not consume it.
  expect(response.bodyUsed).toBe(false);
  expect(asked[0]!.accept).toBe('text/event-stream');
  expect([...asked[0]!.formData!]).toEqual([
    ['text', '嗨'],
    ['ids[]', '1'],
    ['ids[]', '2'],
    ['file', file],
  ]);
});
