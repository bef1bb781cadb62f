import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { movedEventOf, toEventChange } from '@velmora/core/calendar/event-change';
import { testedViewPage } from '@velmora/test-kit/custom-data/tested-view-page';
import { findBrokenOrder } from '@velmora/test-kit/site/every-order';
import { expect, test } from 'vitest';
// This feature declares the type of the `customData` example data.
import type {} from '../../../../practice-site/src/features/custom-data/feature';
import { startCalendar } from '../calendar/calendar-live';
import { createCalendarStores } from '../calendar/calendar-stores';

const ZONE = 'Asia/Taipei';
const at = (day: number) => new Date(Date.UTC(2026, 9, day, 2)).toISOString();

// An event is dragged several times, also by a colleague, and its end is dragged.
test('an event stays where it was dragged last', async () => {
  const found = await findBrokenOrder({
    upTo: 3,
    random: 60,
    fates: ['answer', 'lose', 'refuse'],
    async open({ site, http, timers, rest }) {
      const { customData } = site.services;
      const { tableId, rowIds, fieldIds } = customData.makeTable({
        name: '行程',
        fields: { 時間: { type: 'datetime', datetime_mode: 'range' } },
        rows: [{ title: '書展', values: { 時間: { start: at(5), end: at(6) } } }],
      });
      const viewId = customData.makeView({
        kind: 'calendar',
        tableId,
        name: '行程',
        settings: { calendar_field_id: fieldIds['時間'], calendar_title_picks: ['title'] },
      });
      const { parts, warnings } = testedViewPage(http, 'calendar');
      const stores = createCalendarStores({ ...parts, timers, zone: ZONE, weekStart: 'monday' });
      const leave = startCalendar(stores);
      await stores.lists.ensureLoaded();
      stores.pick.getState().setViewFilter(viewId);

      const { reads, eventMoves } = stores;
      let feed = await reads.feed(at(-40), at(70));
      const read = async () => void (feed = await reads.feed(at(-40), at(70)));
      const shown = () => reads.withChanges(feed)[0] as CalendarEvent;
      // The site keeps a list of times.
      const stored = () =>
        [site.tables.customRows.get(rowIds[0]!)!.values[fieldIds['時間']!]].flat()[0] as typeof last;
      let last = { start: at(5), end: at(6) };
      let hasColleague = false;
      const drag = (change: (event: CalendarEvent) => CalendarEvent) => () => {
        const event = shown();
        const next = change(event);
        last = { start: next.start, end: next.end! };
        void eventMoves.move(toEventChange(event, next)!);
      };
      return {
        steps: {
          later: drag((event) => movedEventOf(event, 1, ZONE)),
          earlier: drag((event) => movedEventOf(event, -3, ZONE)),
          longer: drag((event) => ({ ...event, end: movedEventOf(event, 2, ZONE).end })),
          read,
          colleague() {
            hasColleague = true;
            customData.edit(rowIds[0]!, { values: { 時間: { start: at(20), end: at(21) } } });
          },
        },
        async fault() {
          await read();
          await rest(1000);
          const { start, end } = shown();
          leave();
          const isSaid = warnings.length > 0 || eventMoves.store.getState().failure;
          const wanted = hasColleague ? stored() : last;
          const isRight = [stored(), { start, end }].every(
            (time) => time.start === wanted.start && time.end === wanted.end,
          );
          return isRight || isSaid ? null : { last, stored: stored(), shown: { start, end } };
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});
