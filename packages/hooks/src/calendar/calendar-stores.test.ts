import { QueryObserver } from '@tanstack/react-query';
import { parseDate } from '@internationalized/date';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { movedEventOf, toEventChange } from '@velmora/core/calendar/event-change';
import { groupByDay } from '@velmora/core/calendar/event-days';
import { startOfDayIn } from '@velmora/core/calendar/zone-days';
import { calendarSeedValue } from '@velmora/core/custom-data/draft/calendar-seed';
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { createRow, readRow, saveFieldValues } from '@velmora/core/custom-data/row/row-requests';
import { createOneAfterAnother } from '@velmora/core/one-after-another';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, onTestFinished, test } from 'vitest';
// The feature declares the name of its seed.
import type {} from '../../../../practice-site/src/features/custom-data/feature';
import { createTableListStore } from '../custom-table/table-list-store';
import { createWorkspaceQueryClient } from '../platform/workspace-query-client';
import { viewListQuery } from '../table-view/view-list';
import { startCalendar } from './calendar-live';
import { createCalendarStores } from './calendar-stores';

const TAIPEI = 'Asia/Taipei';
const at = (text: string) => new Date(`2026-10-${text}:00+08:00`).toISOString();
const day = (text: string, zone = TAIPEI) => startOfDayIn(parseDate(`2026-10-${text}`), zone);

/** A visit of the 行事曆 that shows a table of its own. */
async function openCalendar({ zone = TAIPEI, undated = 0 } = {}) {
  const { site, http } = await openSite({ seeds: ['customData'] });
  const { customData } = site.services;
  const made = customData.makeTable({
    name: '行程',
    fields: { 時間: { type: 'datetime', datetime_mode: 'range' }, 截止: { type: 'datetime' } },
    rows: [
      { title: '書展', values: { 時間: { start: at('05T00:00'), end: at('07T00:00') } } },
      { title: '開會', values: { 時間: { start: at('08T10:00'), end: at('08T11:00') } } },
      ...Array.from({ length: undated }, (_, index) => ({ title: `未定 ${index}` })),
    ],
  });
  const fieldId = made.fieldIds.時間!;
  const viewId = customData.makeView({
    kind: 'calendar',
    tableId: made.tableId,
    name: '行程',
    settings: { calendar_field_id: fieldId, calendar_title_picks: ['title'] },
  });

  const queryClient = createWorkspaceQueryClient();
  // The sidebar draws the list, which the cache forgets otherwise.
  onTestFinished(new QueryObserver(queryClient, viewListQuery(http, 'calendar')).subscribe(() => {}));
  const kept = new Map<string, string>();
  const warnings: string[] = [];
  const stores = createCalendarStores({
    http,
    queryClient,
    tableList: createTableListStore(),
    memory: { read: (key) => kept.get(key) ?? null, write: (key, text) => void kept.set(key, text) },
    currentUser: { id: 'lin', name: '林怡君' },
    zone,
    weekStart: 'monday',
    toast: { show: ({ title }) => warnings.push(title) },
    writesInTurn: createOneAfterAnother<string>(),
  });
  onTestFinished(startCalendar(stores));
  await stores.lists.ensureLoaded();
  stores.pick.getState().setViewFilter(viewId);

  const readMonth = () => stores.reads.feed(day('01').toISOString(), day('31').toISOString());
  return {
    ...made,
    site,
    http,
    stores,
    viewId,
    fieldId,
    warnings,
    readMonth,
    async daysOf(title: string) {
      const events = (await readMonth()).filter((event) => event.title === title);
      return groupByDay(events, day('01', zone), day('31', zone), zone).map(({ key }) => key.slice(8));
    },
    eventOf: async (title: string) => (await readMonth()).find((event) => event.title === title)!,
    rereads: () => stores.reads.rereads.getState().count,
  };
}

function changeOf(oldEvent: CalendarEvent, days: number, revert = () => {}) {
  return toEventChange({ event: movedEventOf(oldEvent, days, TAIPEI), oldEvent, revert })!;
}

test('a day that is pressed in a calendar of New York holds the new event there', async () => {
  const { stores, http, tableId, viewId, daysOf } = await openCalendar({ zone: 'America/New_York' });
  const pressed = day('08', 'America/New_York');
  stores.newEvent.getState().startOnRange({ start: pressed, end: pressed, allDay: true });
  const { openRow, seed, openCount } = stores.rowBox.store.getState();
  expect(openRow).toMatchObject({ id: null, custom_table_id: tableId });

  const fields = stores.lists.tableOf(tableId)!.fields;
  const { fieldId, value } = calendarSeedValue({ fieldId: seed!.fieldId, fields }, seed!.range)!;
  const { id } = await createRow(http, { custom_table_id: tableId }, { kind: 'calendar', id: viewId });
  await saveFieldValues(http, id, { [fieldId]: value });
  stores.rowBox.updated(await readRow(http, id), openCount);
  expect(stores.rowBox.store.getState()).toMatchObject({ rowMadeInThisBox: id, openCount });
  expect(await daysOf('')).toEqual(['08']);
});

test('two quick moves of an event reach the site in their order, and neither jumps back', async () => {
  const { site, stores, daysOf, eventOf, rereads } = await openCalendar();
  const { chipMoves } = stores;
  const event = await eventOf('書展');
  const first = site.hold(rowEndpoints.saveValues);
  const moves = [chipMoves.move(changeOf(event, 1)), chipMoves.move(changeOf(event, 3))];
  await first.arrived();
  // The site shows it on the 5th as yet.
  expect(await daysOf('書展')).toEqual(['08', '09', '10']);
  expect(site.askedFor(rowEndpoints.saveValues)).toEqual([]);
  first.release();
  await Promise.all(moves);
  expect(rereads()).toBe(1);
  expect(await daysOf('書展')).toEqual(['08', '09', '10']);
});
