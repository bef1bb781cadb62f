/*
 * Checks how requests are answered from views stored on the device when the site cannot be
 * reached, and how reads and saves behave around a gap in the connection. The offline tests go
 * through `offlineOver`, which puts `withKeptAnswers` with `KEPT_ROUTES` over the in-memory store
 * of `keeping`. A request that no route answers arrives at the hand-operated client, where the
 * test itself has to answer or fail it. Later tests drive the page's client with hand-operated
 * timers and connectivity, so the order of cutting the site, reading and passing time decides the
 * result. Lists such as `outcomes` and `told` are emptied with `splice(0)`, so that the next check
 * sees just what came afterwards.
 */
import type { CalendarScope } from '@velmora/core/calendar/calendar-requests';
import { systemTimers } from '@velmora/core/time/timers';
import { call, endpoint } from '@velmora/core/http/endpoint';
import { HttpError, type HttpClient } from '@velmora/core/http/http-client';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { firstPause } from '@velmora/core/http/retry-pauses';
import { createRowsConnectivity, SHORT_GAP_MS } from '@velmora/core/web/platform/rows-connectivity';
import { createSiteReach, SITE_REACH_RETRY_MS } from '@velmora/core/web/platform/site-reach';
import { deleteView } from '@velmora/core/table-view/view-requests';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { handHttp } from '@velmora/test-kit/hand-http';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import * as v from 'valibot';
import { expect, test, vi } from 'vitest';
import { createKeptViewKeepers } from '../../web/kept-view-keepers';
import { createPageKeptHttp } from '../../web/page-kept-http';
import type { KeptRecord, KeptViewCopy, KeptViewKind, KeptViews } from '../kept-views';
import { afterOtherReads } from './after-other-reads';
import { readFirstUndatedLines } from './calendar-view-reader';
import type { KeptViewKeeper } from './create-kept-views';
import { eventSpanMs, keptCalendarExtras } from './kept-view-extras';
import { KEPT_ROUTES } from './kept-routes';
import { withKeptAnswers } from './with-kept-answers';

/**
 * The list routes compare the whole path, so a typing error here would send the request on to the
 * client instead of to the copies.
 */
const BOARDS = '/custom-data/api/board-views';
const ROWS = '/custom-data/api/rows';
const EVENTS = '/custom-data/api/calendar-events';
const UNDATED = '/custom-data/api/calendar-undated';

/**
 * Among the kept routes, the one for rows without a date sends `next`, with null after the last
 * batch. For other lists read through this type it is undefined at run time.
 */
interface Answer {
  data: KeptRecord[];
  next: string | null;
}

/**
 * Views share a table only if they name the same `table`; otherwise the view's own id serves as
 * the table's id. `lines` is how many rows without a date are stored, `linesOnSite` how many the
 * site has in total.
 */
interface Kept {
  kind: KeptViewKind;
  id: string;
  table?: string;
  readAt?: string;
  rows?: KeptRecord[];
  events?: KeptRecord[];
  lines?: number;
  linesOnSite?: number;
}

/** A device on which these views are stored. */
function keeping(views: Kept[]): KeptViews {
  // An id that no view has gives undefined despite the `!`, and the caller then throws at its
  // first property. The routes avoid this by passing on ids that came from `readCopies`.
  const viewOf = (id: string) => views.find((view) => view.id === id)!;
  const linesOf = ({ lines = 0 }: Kept) => Array.from({ length: lines }, (_, id) => ({ id }));
  // The methods that read are all there is. The cast at the end hides this from the compiler, so a
  // call of `opened` or `onScreen` on this object would throw.
  return {
    readCopies: async (kind: KeptViewKind) =>
      views
        .filter((view) => view.kind === kind)
        .map((view): KeptViewCopy => {
          // Every copy claims the same two months, whatever events it has. A requested window
          // counts as fully stored only if it lies within them.
          const eventRange = { start: '2026-07-01T00:00:00Z', end: '2026-09-01T00:00:00Z' };
          const extras = keptCalendarExtras({
            eventRange,
            undatedLineCount: view.lines ?? 0,
            undatedTotal: view.linesOnSite,
            events: [],
            undatedLines: [],
          });
          // The view and its table permit changes, so that a test can see the permissions being
          // lowered on the way out. The table gets a name only if the view has a `readAt`, and
          // that name then shows which copy it came from.
          return {
            kind,
            viewId: view.id,
            view: { id: view.id, name: view.id, can_edit: true, field_words: { title: 'edit' } },
            table: {
              id: view.table ?? view.id,
              can_create_row: true,
              can_view_rows: true,
              ...(view.readAt && { name: view.readAt }),
            },
            readAt: view.readAt ?? '2026-07-15T00:00:00.000Z',
            complete: true,
            rowCount: view.rows?.length ?? 0,
            keptRowCount: view.rows?.length ?? 0,
            extras,
          };
        }),
    // With no stored list information, the routes fall back to empty `projects` and `view_order`.
    readViewListInfo: async () => null,
    readRows: async (_: KeptViewKind, id: string, { offset, limit }) =>
      (viewOf(id).rows ?? []).slice(offset, offset + limit),
    // The routes also pass the view named in the query, which is ignored here: the first row with
    // this id wins, in the order of the views.
    readRow: async (id: string) =>
      views.flatMap(({ rows = [] }) => rows).find((row) => row.id === id) ?? null,
    readEvents: async (id: string, { startMs, endMs }) =>
      (viewOf(id).events ?? []).filter((event) => {
        // Both comparisons are strict, so an event that ends exactly when the window starts, or
        // starts exactly when it ends, is not returned. The `!` requires that the test events have
        // a span.
        const span = eventSpanMs(event)!;
        return span.startMs < endMs && span.endMs > startMs;
      }),
    readUndatedLines: async (id: string, { offset, limit }) =>
      linesOf(viewOf(id)).slice(offset, offset + limit),
  } as Partial<KeptViews> as KeptViews;
}

/**
 * The ids are strings that count up from `from`: `rows(2, 5)` gives '5' and '6'.
 */
const rows = (count: number, from = 0) => Array.from({ length: count }, (_, at) => ({ id: `${from + at}` }));

/**
 * The device counts as offline throughout, so whatever turns up in `requests` is a request that
 * the copies did not answer.
 */
function offlineOver(views: Kept[]) {
  const { http, requests } = handHttp();
  const kept = withKeptAnswers(http, {
    connectivity: { isOnline: () => false },
    copies: () => keeping(views),
    routes: async () => KEPT_ROUTES,
  });
  const read = (path: string) => kept.json(path) as Promise<Answer>;
  return { kept, requests, read };
}

test('without a connection, the stored views and their tables are listed, and nothing can be changed', async () => {
  const row = { id: 'r', can_trash: true, field_access: { title: 'edit' }, content: { type: 'doc' } };
  const { read, kept, requests } = offlineOver([{ kind: 'board', id: 'a', rows: [row] }]);
  // `from_device` marks the list as one that may be incomplete. The deletion further down depends
  // on that difference.
  expect(await read(BOARDS)).toEqual({
    data: [{ id: 'a', name: 'a', can_edit: false, field_words: { title: 'view' }, read_only: true }],
    projects: [],
    view_order: {},
    from_device: true,
  });
  // The table loses `can_create_row` but keeps `can_view_rows`, since looking at rows stays
  // possible. Unlike views and rows, tables get no `read_only`.
  expect((await read('/custom-data/api/tables')).data).toEqual([
    { id: 'a', can_create_row: false, can_view_rows: true },
  ]);
  const asRead = { ...row, can_trash: false, field_access: { title: 'view' }, read_only: true };
  expect(await read(`${ROWS}/r?view_kind=board&view_id=a`)).toEqual(asRead);
  expect(await read(`${ROWS}/r/updates`)).toEqual({ data: [], content: row.content });
  // The store hands out the row object itself, so lowering the permissions in place would have
  // changed the stored row too.
  expect(row.can_trash).toBe(true);

  // A view that is not stored on the device is missing in the list, but was not deleted.
  const deletion = deleteView(kept, 'board', 'b').catch(mayHaveBeenDone);
  // The deletion is a write, so it reaches the client even while offline. It arrives there
  // asynchronously, hence the poll before it is failed.
  await expect.poll(() => requests.calls).toHaveLength(1);
  await requests.at(0).fail();
  expect(await deletion).toBe(true);
  // The site's own list is complete, even if it is empty.
  const site = handHttp();
  const lastDeletion = deleteView(site.http, 'board', 'b');
  await site.requests.at(0).fail();
  // The second request is the look at the site's list after the first one failed. This client has
  // no copies in front of it, so the answer really is the site's, and its empty list lets the
  // deletion resolve.
  await expect.poll(() => site.requests.calls).toHaveLength(2);
  await site.requests.at(1).answer({ data: [] });
  await lastDeletion;

  // Even with nothing stored, both lists are answered with empty data instead of being passed on
  // to the client, where they would stay open.
  const { read: readNothing } = offlineOver([]);
  expect(await readNothing(BOARDS)).toMatchObject({ data: [] });
  expect(await readNothing('/custom-data/api/tables')).toEqual({ data: [], projects: [] });
});

test('of several copies of a table, the newest one is listed', async () => {
  // The newest day is in the middle, so neither "the first copy wins" nor "the last copy wins"
  // would pass. The strings share one format, so comparing them as text orders them by time.
  const days = ['2026-07-02T00:00:00.000Z', '2026-07-15T00:00:00.000Z', '2026-07-01T00:00:00.000Z'];
  const kinds = ['board', 'calendar', 'dataset'] as const;
  const { read } = offlineOver(kinds.map((kind, at) => ({ kind, id: kind, table: 't', readAt: days[at] })));
  expect((await read('/custom-data/api/tables')).data).toMatchObject([{ id: 't', name: days[1] }]);
});

test('the rows of several boards are one list, without duplicates', async () => {
  const { read, kept, requests } = offlineOver([
    { kind: 'board', id: 'a', rows: rows(80) },
    { kind: 'board', id: 'b', rows: rows(60, 100) },
    { kind: 'board', id: 'c', table: 't', rows: [{ id: 'x', board_titles: { c: 'C' } }] },
    { kind: 'board', id: 'd', table: 't', rows: [{ id: 'y' }, { id: 'x', board_titles: { d: 'D' } }] },
  ]);
  // `%5B%5D` is the encoded `[]`, so the route finds the ids under `board_views[]`.
  const of = (...ids: string[]) => ids.map((id) => `&board_views%5B%5D=${id}`).join('');
  const idsOf = ({ data }: { data: KeptRecord[] }) => data.map(({ id }) => id);
  // The merged list has 80 + 60 = 140 rows. Offset 100 skips the 80 of `a` and the first 20 of
  // `b`, which leaves the 40 ids from 120 to 159. The id that is not stored is passed over as long
  // as other boards are found.
  expect(idsOf(await read(`${ROWS}?view=rows${of('a', 'b', 'not kept')}&offset=100`))).toEqual(
    rows(40, 120).map(({ id }) => id),
  );
  // Row `x` is in both boards. It appears once, at its first place, with the titles of both copies
  // joined.
  expect((await read(`${ROWS}?view=rows${of('c', 'd')}`)).data).toEqual([
    { id: 'x', board_titles: { c: 'C', d: 'D' }, read_only: true },
    { id: 'y', read_only: true },
  ]);

  // Requests that no copy can answer, and all writes, are sent to the site and fail.
  for (const [path, options] of [
    [`${ROWS}?${of('not kept')}`],
    [`${ROWS}?view=trash${of('a')}`],
    [BOARDS, { method: 'POST' }],
  ] as const) {
    // The expectation is attached before the request is failed, so the rejection has a handler
    // when it comes. The poll is needed because the request gets to the client with a delay, and
    // at first there may be no call at all.
    const failing = expect(kept.json(path, options)).rejects.toThrow('Failed to fetch');
    await expect.poll(() => requests.at(-1)?.args[0]).toBe(path);
    await requests.at(-1).fail(new TypeError('Failed to fetch'));
    await failing;
  }
});

test('a calendar tells which months are stored, and its rows without a date are returned in batches', async () => {
  const event = { start: '2026-07-15T09:00:00Z', end: null, extendedProps: { editable: true } };
  const { read } = offlineOver([
    { kind: 'calendar', id: 'c', events: [event], lines: 75, linesOnSite: 4000 },
  ]);
  const shown = { ...event, extendedProps: { editable: false } };
  const monthOf = (start: string, end: string) => read(`${EVENTS}?start=${start}&end=${end}`);
  // The first window lies within July and August, so the answer is the plain array. The second one
  // starts on 10 June, before the stored range, so the same event comes with `not_kept`.
  expect(await monthOf('2026-07-10T00:00:00Z', '2026-08-10T00:00:00Z')).toEqual([shown]);
  expect(await monthOf('2026-06-10T00:00:00Z', '2026-07-20T00:00:00Z')).toEqual({
    data: [shown],
    not_kept: true,
  });

  const batches: Answer[] = [];
  // The first position is not in the device's own `kept:` format, so the list starts again at 0.
  // After that, each batch supplies the position for the next.
  for (let after: string | null = 'a place of the site'; after !== null; after = batches.at(-1)!.next)
    batches.push(await read(`${UNDATED}?batch=1&after=${after}`));
  // The 75 stored lines give batches of 30, 30 and 15. The site's total of 4000 is sent with the
  // first batch only, and `next` becomes null because 60 + 15 is no longer below 75.
  expect(batches.map(({ data, ...rest }) => [data.length, rest])).toEqual([
    [30, { line_count: 4000, next: 'kept:30' }],
    [30, { next: 'kept:60' }],
    [15, { next: null }],
  ]);
});

test('of thousands of rows without a date, only the first ones are read for offline use', async () => {
  let asked = 0;
  const json = async () => {
    // `next` is never null here, so the reader has to stop by itself: 10 requests of 30 rows make
    // the 300 expected below, while the total of 6000 comes from the first answer.
    const from = 30 * asked++;
    return { data: rows(30, from), ...(from === 0 && { line_count: 6000 }), next: `${from + 30}` };
  };
  const http = { json } as Partial<HttpClient> as HttpClient;
  const scope: CalendarScope = { viewIds: ['c'], filter: null, rowState: 'rows' };
  const { undatedLines, undatedTotal } = await readFirstUndatedLines(http, scope);
  expect([undatedLines.length, undatedTotal, asked]).toEqual([300, 6000, 10]);
});

test('with a connection, the copies are only used when the site turned out to be unavailable, and are updated with its list of views', async () => {
  // Both variables are read anew at each request, so the test can change how the site behaves
  // without building another client.
  let answer: () => Promise<unknown> = async () => ({ data: [] });
  let siteAnswers = true;
  const listed = vi.fn();
  const http: HttpClient = {
    json: () => answer(),
    send: async () => new Response(),
    timers: systemTimers,
  };
  const kept = withKeptAnswers(http, {
    connectivity: { isOnline: () => true },
    copies: () => keeping([]),
    routes: async () => KEPT_ROUTES,
    listed,
    // Resolves to whether the site still answers. With true, the error goes to the caller; with
    // false, the copies are used.
    siteFailed: async () => siteAnswers,
  });

  // The person has lost access to the last view.
  await kept.json(BOARDS);
  // The site's numeric id is passed to `listed` as the string '1'. The next answer has no list in
  // it and is not reported at all.
  answer = async () => ({ data: [{ id: 1 }] });
  await kept.json(BOARDS);
  answer = async () => ({ message: 'no list' });
  await kept.json(BOARDS);
  expect(listed.mock.calls).toEqual([
    ['board', []],
    ['board', ['1']],
  ]);

  answer = () => Promise.reject(new TypeError('Failed to fetch'));
  await expect(kept.json(BOARDS)).rejects.toThrow('Failed to fetch');
  siteAnswers = false;
  expect(await kept.json(BOARDS)).toMatchObject({ data: [] });
  await expect(kept.json(BOARDS, { method: 'POST' })).rejects.toThrow('Failed to fetch');
  answer = () => Promise.reject(new HttpError(503, 'away'));
  expect(await kept.json(BOARDS)).toMatchObject({ data: [] });
  // Unlike the bare 503 before it, this one carries a message from the site, so it reaches the
  // caller instead of being replaced by a copy.
  answer = () => Promise.reject(new HttpError(503, '忙碌中', { message: '忙碌中' }));
  await expect(kept.json(BOARDS)).rejects.toThrow('忙碌中');
  // Lists that came from the copies were not reported. `listed` of the kept views deletes what a
  // list lacks, so a list from the device must not count as one from the site.
  expect(listed).toHaveBeenCalledTimes(2);
});

test('after a lost response, only the site can say that a thing was not made', async () => {
  const timers = createHandTimers();
  const made: { id: string }[] = [];
  let isOnline = true;
  let isCut = false;
  const json: HttpClient['json'] = async (_path, { method } = {}) => {
    if (!isCut && method !== 'POST') return { data: made };
    // `push` returns the new length, so the first POST makes the thing with id '0' and cuts the
    // connection before its response. A second POST would make '1' and return it, which the check
    // of `made.length` would reveal.
    if (!isCut) isCut = made.push({ id: `${made.length}` }) === 1;
    if (!isCut) return made.at(-1);
    isOnline = false;
    throw new TypeError('Failed to fetch');
  };
  const kept = withKeptAnswers(
    { json, send: async () => new Response(), timers },
    {
      connectivity: { isOnline: () => isOnline },
      copies: () => keeping([]),
      routes: async () => KEPT_ROUTES,
      // The assignment also is the returned value. Nothing else sets `isOnline` back to true, so
      // the page learns of the restored connection only through this call.
      siteFailed: async () => (isOnline = !isCut),
    },
  );
  const makeEndpoint = endpoint({
    method: 'POST',
    path: BOARDS,
    whenLost: 'if-missing',
    answer: v.object({ id: v.string() }),
  });
  // While offline, this list would come from the empty copies. Taking its null as proof that the
  // thing is missing would lead to a second POST.
  const look = async () => ((await kept.json(BOARDS)) as { data: { id: string }[] }).data[0] ?? null;
  const result = call(kept, makeEndpoint, { look });
  await timers.pass(firstPause.ms);
  // The page does not know yet that the connection is back.
  isCut = false;
  await timers.pass(firstPause.ms * 10);
  expect([await result, made.length]).toEqual([{ id: '0' }, 1]);
});

test('a change that waits after a gap in the connection is sent as soon as the site can be reached again', async () => {
  const timers = createHandTimers();
  let isCut = true;
  const device = createHandConnectivity();
  // This connection never reports a change, so the signal to send again has to come from `device`.
  const connection = { isOnline: () => true, subscribe: () => () => {} };
  const json: HttpClient['json'] = async () => {
    if (isCut) throw new TypeError('Failed to fetch');
    return { id: 'saved' };
  };
  const { http } = createPageKeptHttp({
    http: { json, send: async () => new Response(), timers, connection },
    connectivity: {
      ...device,
      siteFailed: async () => !isCut,
      forRows: createRowsConnectivity(device, timers),
    },
  });
  const saveEndpoint = endpoint({
    method: 'PATCH',
    path: BOARDS,
    whenLost: 'again',
    answer: v.object({ id: v.string() }),
  });
  const saved = vi.fn();
  void call(http, saveEndpoint, {}).then(saved);
  await timers.pass(0);
  device.set(false);
  await timers.pass(firstPause.ms * 40);
  // The site has to work before the device reports itself online, because the change is sent on
  // that event. The final `pass(0)` lets no time go by, so a retry that waits for its pause would
  // come too late.
  isCut = false;
  device.set(true);
  await timers.pass(0);
  expect(saved).toHaveBeenCalledWith({ id: 'saved' });
});

test('rows that are shown can be edited in a short gap of the connection, and their reads wait until it ends', async () => {
  const timers = createHandTimers();
  const device = createHandConnectivity();
  /** A page may be drawn between the moment when the device counts as offline and the event that tells it. */
  const drawnOnline: boolean[] = [];
  // The callback names `rowsConnectivity` before its declaration. That works because the device
  // does not change until the constant exists.
  device.subscribe(() => drawnOnline.push(rowsConnectivity.isOnline()));
  const site = { answers: true };
  const reach = createSiteReach({ connectivity: device, probe: async () => site.answers, timers });
  // The state passes from the device through `reach`, which also probes the site, to
  // `rowsConnectivity`, which holds back short gaps while rows are shown.
  const rowsConnectivity = createRowsConnectivity(reach, timers);
  const json: HttpClient['json'] = async (path) => {
    if (!site.answers) throw new TypeError('Failed to fetch');
    return { data: [path] };
  };
  const { http } = createPageKeptHttp({
    http: { json, send: async () => new Response(), timers },
    connectivity: { ...reach, forRows: rowsConnectivity },
  });
  const told: boolean[] = [];
  rowsConnectivity.subscribe((online) => told.push(online));
  const outcomes: unknown[] = [];
  const read = (path: string) =>
    void http.json(path).then(
      () => outcomes.push('read'),
      () => outcomes.push('failed'),
    );
  let isShown = false;
  // `show` gets a function, so the test can turn the page from opening to shown later without
  // registering it again.
  const leave = rowsConnectivity.show(() => isShown);

  // A page that is only being opened goes offline at once.
  site.answers = false;
  read(ROWS);
  await timers.pass(0);
  expect([outcomes.splice(0), told.splice(0)]).toEqual([['failed'], [false]]);
  site.answers = true;
  await timers.pass(2000);
  expect(told.splice(0)).toEqual([true]);

  isShown = true;
  site.answers = false;
  read(ROWS);
  read('/api/other');
  await timers.pass(SHORT_GAP_MS - 3000);
  read(BOARDS);
  await timers.pass(0);
  // One of the three reads has failed and two are still waiting. `reach` already knows that the
  // site is away, while the rows still count as online.
  expect([outcomes.splice(0), reach.isOnline(), rowsConnectivity.isOnline()]).toEqual([
    ['failed'],
    false,
    true,
  ]);
  // The site returns 3000 ms before the gap would count as long, and the check comes 1000 ms
  // before that limit. Both waiting reads succeed, and nobody was told of a change.
  site.answers = true;
  await timers.pass(2000);
  expect([outcomes.splice(0), told]).toEqual([['read', 'read'], []]);

  // The site is back after 9 seconds, between two of its checks.
  site.answers = false;
  read(ROWS);
  await timers.pass(SHORT_GAP_MS - 1000);
  site.answers = true;
  await timers.pass(1000);
  // The full length of a short gap has now passed, but the site answers again, so the read
  // succeeds and no change is told.
  expect([outcomes.splice(0), told]).toEqual([['read'], []]);

  // The device itself is offline for a moment.
  device.set(false);
  site.answers = false;
  read(ROWS);
  await timers.pass(2000);
  site.answers = true;
  device.set(true);
  // One entry is for going offline and one for coming back. Even inside the event itself, the rows
  // still counted as online.
  expect(drawnOnline).toEqual([true, true]);
  await timers.pass(2000);
  expect([outcomes.splice(0), told]).toEqual([['read'], []]);

  // What ends the wait: the gap is long, or the person leaves the page.
  for (const [end, ms] of [
    [() => {}, SHORT_GAP_MS],
    [leave, 0],
  ] as const) {
    site.answers = false;
    read(ROWS);
    await timers.pass(0);
    expect([outcomes, told]).toEqual([[], []]);
    // The first round lets the whole gap pass; the second calls `leave` and needs no time. `leave`
    // has to come last, because the page no longer counts as shown after it.
    end();
    await timers.pass(ms);
    expect([outcomes.splice(0), told.splice(0)]).toEqual([['failed'], [false]]);
    site.answers = true;
    // Waits until the return of the site is noticed, so that the next round starts online and with
    // an empty `told`.
    await timers.pass(SITE_REACH_RETRY_MS);
    expect(told.splice(0)).toEqual([true]);
  }
});

test('reading for offline use waits for the view that a person opens', async () => {
  const { http, requests } = handHttp();
  // This `after` never runs what it is given, so the copy can only start because a request of a
  // screen has ended, not because time has passed.
  const { forScreens, forCopies } = afterOtherReads(http, { after: () => () => {} });
  const askedPaths = () => requests.calls.map(({ args }) => args[0]);
  // This request is never answered. The copy starts nevertheless once the rows have arrived, so a
  // request that waits for news does not hold it back.
  void forScreens.json('/api/that-waits-for-news');
  const screen = forScreens.json(ROWS);
  const copy = forCopies.json(BOARDS);
  await Promise.resolve();
  expect(askedPaths()).toEqual(['/api/that-waits-for-news', ROWS]);
  await requests.at(1).answer('rows');
  expect(await screen).toBe('rows');
  await expect.poll(askedPaths).toHaveLength(3);
  // A copy that is being read delays nothing.
  const next = forScreens.json(ROWS);
  // Index 3 is the screen's second read. It was sent although the copy at index 2 is still open.
  await requests.at(3).answer('more');
  expect(await next).toBe('more');
  await requests.at(2).answer('views');
  expect(await copy).toBe('views');
});

test('if the code of the stored views only loads after the sign-out, it is stopped before anybody can use it', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const keepers = createKeptViewKeepers();
  const load = handCalls<[], KeptViewKeeper>();
  const said: string[] = [];
  const keeper = Object.fromEntries(
    ['start', 'stop', 'opened'].map((word) => [word, () => void said.push(word)]),
  ) as unknown as KeptViewKeeper;
  const port = keepers.open(load, () => {});
  port.opened('board', 'a');
  keepers.stop();
  await load.at(0).answer(keeper);
  // The call made before loading is still handed over, but after `stop`, when a keeper no longer
  // records an opening.
  expect(said).toEqual(['stop', 'opened']);

  // The second argument now runs the work it receives, whereas that of the first port dropped it.
  // This time the keeper is started after loading.
  keepers.open(load, (work) => work());
  await load.at(1).answer(keeper);
  expect(said.at(-1)).toBe('start');
  keepers.stop();
  expect(said.at(-1)).toBe('stop');
  vi.restoreAllMocks();
});

test('a save is only refused after a long gap of the connection, also on a screen without rows', async () => {
  const timers = createHandTimers();
  const device = createHandConnectivity();
  const rowsConnectivity = createRowsConnectivity(device, timers);
  const { http } = createPageKeptHttp({
    http: { json: async () => null, send: async () => new Response(), timers, connection: device },
    connectivity: { ...device, siteFailed: async () => false, forRows: rowsConnectivity },
  });
  const refuses = () => http.connection!.saysOffline!();
  // One millisecond decides: a save is refused from exactly `SHORT_GAP_MS` on. The rows count as
  // offline in both rounds, since no screen has called `show`.
  for (const ms of [SHORT_GAP_MS - 1, SHORT_GAP_MS]) {
    device.set(false);
    await timers.pass(ms);
    expect([rowsConnectivity.isOnline(), refuses()]).toEqual([false, ms === SHORT_GAP_MS]);
    device.set(true);
    expect(refuses()).toBe(false);
  }
});
