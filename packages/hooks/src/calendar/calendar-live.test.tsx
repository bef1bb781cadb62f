/*
 * Runs the calendar's stores and live hooks against a practice site and follows one visit from
 * start to end. The undated rows are read only after settling, then follow the Row State, an edit
 * made on the site and a return from offline. Each step starts from the state that the previous
 * one left, so their order matters.
 */
import { calendarEndpoints } from '@velmora/core/calendar/calendar-requests';
import { useTableChangeMarkSource } from '@velmora/shell/services/use-table-change-mark-source';
import { useWorkspaceSocket } from '@velmora/shell/services/use-workspace-socket';
import { openHook } from '@velmora/test-kit/apps/open-hook';
import { useTestedViewPage } from '@velmora/test-kit/custom-data/use-tested-view-page';
import { useEffect, useState } from 'react';
import { expect, test } from 'vitest';
import {
  SEEDED_TABLES,
  SEEDED_VIEWS,
} from '../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { useViewList } from '../table-view/view-list';
import { startCalendar, useLiveCalendar, useUndatedReads } from './calendar-live';
import { useRereads } from './calendar-reads';
import { useCalendarSettings } from './calendar-settings-store';
import { createCalendarStores } from './calendar-stores';

const { events } = SEEDED_TABLES;

test('the calendar is updated when others change something, and lists the rows without a date once its views are known', async () => {
  const reported: string[] = [];
  let isMarkKnown = false;
  const { result, site, connect } = await openHook(
    () => {
      const { settings } = useCalendarSettings();
      const parts = { ...useTestedViewPage(), zone: 'Asia/Taipei', weekStart: settings.weekStart };
      // The initializer runs once, so every render shares the same stores. New ones on each render
      // would restart the effects that depend on them.
      const [stores] = useState(() => createCalendarStores(parts));
      const [settling, setSettling] = useState(true);
      const [online, setOnline] = useState(true);
      useEffect(() => startCalendar(stores), [stores]);
      useViewList('calendar');
      useUndatedReads(stores, settling);
      const marks = useTableChangeMarkSource();
      // The test waits for this flag before it edits the row, so that the watch has already
      // reported once by then.
      useEffect(() => marks?.watch(events, () => (isMarkKnown = true)), [marks]);
      const sources = { marks, socket: useWorkspaceSocket(), online };
      const tables = { shownTableIds: [events], listedTableIds: [events] };
      useLiveCalendar(stores, sources, tables, () => reported.push('reread'));
      return { stores, rereads: useRereads(stores.reads), setSettling, online, setOnline };
    },
    { seed: ['customData'] },
  );
  await connect();
  const { stores, setSettling, setOnline } = result.current;
  const undated = () => stores.undated.store.getState().rows.map(({ title }) => title);
  const undatedReads = async () => (await site.askedFor(calendarEndpoints.undated)).length;

  await expect.poll(() => stores.lists.lists(SEEDED_VIEWS.calendar)).toBe(true);
  stores.pick.getState().setViewFilter(SEEDED_VIEWS.calendar);
  // The view is selected, but `useUndatedReads` returns early while `settling` is true, so no
  // request may have been sent.
  expect(await undatedReads()).toBe(0);
  setSettling(false);
  await expect.poll(undated).toEqual(['作者簽書會']);
  expect(await undatedReads()).toBe(1);
  // Nothing here asks for a read. The change of Row State reaches `checkReadKeys`, and the changed
  // keys reload the list.
  stores.rowState.getState().pick('archive');
  await expect.poll(undated).toEqual([]);
  stores.rowState.getState().pick('rows');
  await expect.poll(undated).toEqual(['作者簽書會']);

  await expect.poll(() => isMarkKnown).toBe(true);
  const [{ id } = { id: '' }] = stores.undated.store.getState().rows;
  const start = new Date().toISOString();
  // The edit goes to the site directly, past the stores, so the page can learn of it only through
  // its live sources. With a start time, the row leaves the undated list.
  await site.services.customData.edit(id, { values: { 時間: { start, end: null } } });
  await expect.poll(undated).toEqual([]);
  // On a busy computer, the first change mark may arrive late and cause another read, so there may be several.
  expect(reported).toContain('reread');
  // Kept as the baseline for the last step, which must raise the count further.
  const { rereads } = result.current;
  expect(rereads).toBeGreaterThan(0);

  setOnline(false);
  // Waits until a render has seen the offline state. Otherwise both changes could merge into one
  // render, and the hooks would never notice a return.
  await expect.poll(() => result.current.online).toBe(false);
  setOnline(true);
  await expect.poll(() => result.current.rereads).toBeGreaterThan(rereads);
});
