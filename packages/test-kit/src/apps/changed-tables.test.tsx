/*
 * Checks that a colleague's change reaches the screen even when it comes at an awkward moment:
 * while rows or views are still loading, before a request that fails, or while the person is in
 * another app. For the loading cases, `changeWhileLate` holds back one response, edits a row on
 * the site and only then connects the app. The tests differ in whether the held response is
 * released before or after the change has to be visible.
 */
import BoardApp from '@velmora/app-board/board-app';
import CalendarApp from '@velmora/app-calendar/calendar-app';
import DatasetApp from '@velmora/app-dataset/dataset-app';
import { calendarEndpoints } from '@velmora/core/calendar/calendar-requests';
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { VIEW_LIST_PATHS } from '@velmora/core/table-view/view-list-paths';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import {
  SEEDED_ROWS,
  SEEDED_TABLES,
  SEEDED_VIEWS,
} from '../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import type { RemoteSite } from '../site/remote-site';
import { openApp, type OpenAppOptions } from './open-app';

const [BOOK, EVENT] = ['潮間帶', '二手書市集'];
const rows = rowsListEndpoints.rows.path;
const events = calendarEndpoints.events.path;

interface Late extends Pick<OpenAppOptions, 'app' | 'at'> {
  /** The path of the request whose response is late. */
  path: string;
  /** The row that the colleague changes. */
  title: string | undefined;
}

async function changeWhileLate({ app, at, path, title }: Late) {
  // Assigned inside the `prepare` callback, which the compiler cannot follow, hence the `!`. It
  // must be set by the time `openApp` resolves.
  let late!: Awaited<ReturnType<RemoteSite['hold']>>;
  const { site, connect } = await openApp({
    app,
    at,
    seed: ['calendar'],
    prepare: async ({ hold }) => (late = await hold({ method: 'GET', path }, { at: 'response' })),
  });
  // Without this wait, the edit could come before the app has asked, and the app would simply read
  // the new title.
  await late.arrived();
  const [row] = await site.tables.customRows.where({ title });
  await site.services.customData.edit(row!.id, { title: '同事改的標題' });
  await connect();
  return { late, changed: page.getByText('同事改的標題').first() };
}

test.each<Late & { rows: string }>([
  { rows: 'cards', app: BoardApp, at: `/board/${SEEDED_VIEWS.picks}`, path: rows, title: BOOK },
  { rows: 'rows', app: DatasetApp, at: `/dataset/${SEEDED_VIEWS.allBooks}`, path: rows, title: BOOK },
  { rows: 'events', app: CalendarApp, at: `/calendar/${SEEDED_VIEWS.calendar}`, path: events, title: EVENT },
])('if somebody changes a table while its $rows are on their way, they are read again', async (given) => {
  // The change has to show while the first response is still held, so it can only come from
  // another read. The release afterwards just lets the held request finish.
  const { late, changed } = await changeWhileLate(given);
  await expect.element(changed).toBeVisible();
  await late.release();
});

test.each<Late>([
  { app: BoardApp, at: '/board', path: VIEW_LIST_PATHS.board, title: BOOK },
  { app: CalendarApp, at: '/calendar', path: VIEW_LIST_PATHS.calendar, title: EVENT },
])('a row that is changed before the views of $at have arrived is shown with its change', async (given) => {
  // Here the views themselves are late, so they are released before the row is looked for.
  const { late, changed } = await changeWhileLate(given);
  await late.release();
  await expect.element(changed).toBeVisible();
});

test('a changed row is shown even if the first request for it fails', async () => {
  const at = `/dataset/${SEEDED_VIEWS.allBooks}`;
  const { site, connect } = await openApp({ app: DatasetApp, at, seed: ['customData'] });
  await connect();
  await expect.element(page.getByText(BOOK!).first()).toBeVisible();
  // Set only after the book is on screen, as the first load would otherwise use up the single 503.
  // The failure then meets the request that follows the edit, and the new title can appear only if
  // the app asks again.
  await site.disturb({ path: rows, answer: { status: 503 }, times: 1 });
  await site.services.customData.edit(SEEDED_ROWS.tidalZone, { title: '同事改的標題' });
  await expect.element(page.getByText('同事改的標題').first()).toBeVisible();
});

test('a field that a colleague adds while the person is in another app is shown afterwards', async () => {
  const at = `/dataset/${SEEDED_VIEWS.allBooks}`;
  const apps = { document: () => <h1>文檔</h1> };
  const { site, router, connect } = await openApp({ app: DatasetApp, at, apps, seed: ['customData'] });
  await connect();
  await expect.element(page.getByText(BOOK!).first()).toBeVisible();
  void router.navigate('/document');
  // Makes sure that the dataset has been left before the field is added; `navigate` itself is not
  // awaited.
  await expect.element(page.getByRole('heading', { name: '文檔' })).toBeVisible();
  await site.services.customData.addFields(SEEDED_TABLES.books, { 庫位: { type: 'string' } });
  void router.navigate(at);
  await expect.element(page.getByText('庫位').first()).toBeVisible();
});
