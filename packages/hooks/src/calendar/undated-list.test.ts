/*
 * Runs the list of rows without a date against an HTTP client whose requests are answered by hand,
 * so each test decides when and in which order they finish. The tests start reads without awaiting
 * them, answer requests by index, and then compare the loaded ids, the tail and the number of
 * requests sent. Indexes keep counting across reloads of the same list.
 */
import type { CalendarScope } from '@velmora/core/calendar/calendar-requests';
import { HttpError } from '@velmora/core/http/http-client';
import { handHttp } from '@velmora/test-kit/hand-http';
import { expect, test } from 'vitest';
import { createUnsavedRows } from '../custom-data/unsaved-rows/unsaved-rows';
import { createRowPlaces } from './row-places';
import { createSeenRows } from './seen-rows';
import { createUndatedList } from './undated-list';

function openList() {
  const { http, requests } = handHttp();
  const scope: CalendarScope = { viewIds: ['v'], filter: null, rowState: 'rows' };
  const places = createRowPlaces(
    createUnsavedRows(),
    () => undefined,
    () => undefined,
  );
  const list = createUndatedList({ http, scope: () => scope, seenRows: createSeenRows(), places });
  // Makes one row per character, so 'ab' gives the rows a and b, both in view v.
  const batch = (ids: string, next: string | null = null) => ({
    data: [...ids].map((id) => ({ id, title: id, viewId: 'v' })),
    line_count: 9,
    next,
  });
  /** Resolves to the request with this index when it was sent. */
  const request = async (index: number) => {
    // Reads wait for their turn, so the request may not have been sent yet when a test asks for
    // it.
    await expect.poll(() => requests.calls.length).toBeGreaterThan(index);
    return requests.at(index);
  };
  return {
    list,
    request,
    scope,
    batch,
    lines: () =>
      list.store
        .getState()
        .rows.map(({ id }) => id)
        .join(''),
    tail: () => list.store.getState().tail,
    asked: () => requests.calls.length,
  };
}

test('if a batch contains nothing new, the next one is read, but no position is requested twice', async () => {
  const { list, request, batch, lines, tail, asked } = openList();
  void list.reload();
  await (await request(0)).answer(batch('ab', 'b'));
  void list.readMore();
  await (await request(1)).answer(batch('ab', 'c'));
  expect([tail(), asked()]).toEqual(['reading', 3]);
  // Request 0 already returned position 'b', so it now counts as the end. Otherwise this batch,
  // which adds nothing, would lead to a fourth request.
  await (await request(2)).answer(batch('b', 'b'));
  expect([lines(), tail(), asked()]).toEqual(['ab', 'ended', 3]);
});

test('when the list is read again, running requests for the old one are ignored', async () => {
  const { list, request, scope, batch, lines, tail } = openList();
  void list.reload();
  await (await request(0)).answer(batch('ab', 'b'));
  void list.readMore();
  const old = await request(1);
  scope.viewIds = ['w'];
  void list.reload();
  await (await request(2)).answer(batch('x'));
  // This read belongs to the list before the reload, so c and d must not be added to x.
  await old.answer(batch('cd'));
  expect([lines(), tail()]).toEqual(['x', 'ended']);

  void list.reload();
  await (await request(3)).fail(new HttpError(422, '', { errors: { view_filters: ['這個欄位不在了。'] } }));
  expect(list.store.getState()).toMatchObject({ rows: [], lineCount: null, failed: '這個欄位不在了。' });

  // The failed first batch left nothing to continue from, so this reloads. It can't be awaited
  // before request 4 is answered.
  const reread = list.rereadQuietly();
  await (await request(4)).answer(batch('y'));
  expect([await reread, lines(), list.store.getState().failed]).toEqual([true, 'y', '']);
});

test('a later batch that has failed can be read again, and if the site refuses its position, the whole list is read again', async () => {
  const { list, request, batch, lines, tail, asked } = openList();
  void list.reload();
  await (await request(0)).answer(batch('ab', 'b'));
  void list.readMore();
  await (await request(1)).fail();
  // Does nothing, because more is only read while the tail is 'more'. The count therefore stays at
  // 2.
  void list.readMore();
  expect([lines(), tail(), asked()]).toEqual(['ab', 'failed', 2]);
  void list.retry();
  // An error under `after` refuses the position, so request 3 starts from the beginning and its
  // rows replace a and b.
  await (await request(2)).fail(new HttpError(422, '', { errors: { after: ['不認得。'] } }));
  expect(tail()).toBe('waiting');
  await (await request(3)).answer(batch('bc'));
  expect([lines(), tail()]).toEqual(['bc', 'ended']);
});
