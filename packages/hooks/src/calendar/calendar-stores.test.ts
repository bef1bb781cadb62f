/*
 * Runs the calendar's stores against a practice site and checks what the person sees while saves
 * are held, refused, overtaken or lost. The calendar shows October 2026 with two dated events and,
 * where a test asks for them, rows without a date. Events are read from the site and the changes
 * that are still being saved are laid over them, so an expected day can come from either source.
 * Many tests therefore hold a request, wait until it has arrived, look at the stores and only then
 * release it; without that wait, the look could come before the save has begun.
 */
import { parseDate } from '@internationalized/date';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { calendarEndpoints } from '@velmora/core/calendar/calendar-requests';
import { movedEventOf, stretchedEventOf, toEventChange } from '@velmora/core/calendar/event-change';
import { groupByDay } from '@velmora/core/calendar/event-days';
import { startOfDayIn } from '@velmora/core/calendar/zone-days';
import { calendarSeedValue } from '@velmora/core/custom-data/draft/calendar-seed';
import { createRowMaker } from '@velmora/core/custom-data/row/create-row';
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { readRow, saveFieldValues, updateRow } from '@velmora/core/custom-data/row/row-requests';
import { deleteView, saveView } from '@velmora/core/table-view/view-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { testedViewPage } from '@velmora/test-kit/custom-data/tested-view-page';
import { expect, onTestFinished, test } from 'vitest';
// This feature declares the type of the `customData` example data.
import type {} from '../../../../practice-site/src/features/custom-data/feature';
import { startCalendar } from './calendar-live';
import { createCalendarStores } from './calendar-stores';
import { afterCalendarViewDeleted, afterCalendarViewSaved } from './saved-calendar-view';

const TAIPEI = 'Asia/Taipei';
/**
 * The text is Taipei time and the result is UTC: '05T00:00' becomes 2026-10-04T16:00:00.000Z.
 */
const at = (text: string) => new Date(`2026-10-${text}:00+08:00`).toISOString();
const day = (text: string, zone = TAIPEI) => startOfDayIn(parseDate(`2026-10-${text}`), zone);

/** A visit of the 行事曆 with a table of its own. */
async function openCalendar({ zone = TAIPEI, undated = 0, isWithinDay = false } = {}) {
  const { site, http } = await openSite({ seeds: ['customData'] });
  const { customData } = site.services;
  const made = customData.makeTable({
    name: '行程',
    fields: {
      時間: { type: 'datetime', datetime_mode: 'range', datetime_same_day: isWithinDay },
      截止: { type: 'datetime' },
    },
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

  const { parts, warnings } = testedViewPage(http, 'calendar');
  const visit = { ...parts, zone, weekStart: 'monday' } as const;
  const stores = createCalendarStores(visit);
  const leave = startCalendar(stores);
  // A test may also call `leave` itself in the middle, so it has to bear a second call at the end.
  onTestFinished(leave);
  await stores.lists.ensureLoaded();
  stores.pick.getState().setViewFilter(viewId);

  // The feed brings what the site has, and `withChanges` lays the unsaved changes over it. The
  // stores of a later visit can be passed instead of those of the first.
  const readMonth = async ({ reads } = stores) =>
    reads.withChanges(await reads.feed(day('01').toISOString(), day('31').toISOString()));
  return {
    ...made,
    site,
    http,
    stores,
    leave,
    /** Begins the next visit on the same page. */
    async comeBack() {
      // The new stores get the same page parts as the first ones, and the tests expect a move that
      // is still being saved to reach them.
      const next = createCalendarStores(visit);
      onTestFinished(startCalendar(next));
      await next.lists.ensureLoaded();
      next.pick.getState().setViewFilter(viewId);
      return next;
    },
    viewId,
    fieldId,
    warnings,
    readMonth,
    // Gives one entry for each day that the event covers, cut from keys such as '2026-10-08'. 書展
    // runs from the 5th to the 7th and gives '05', '06' and '07', so the last day counts too.
    async daysOf(title: string) {
      const events = (await readMonth()).filter((event) => event.title === title);
      return groupByDay(events, day('01', zone), day('31', zone), zone).map(({ key }) => key.slice(8));
    },
    // Reads the feed anew on each call, so the event has the place at which it is shown at that
    // moment, with unsaved moves included.
    eventOf: async (title: string) => (await readMonth()).find((event) => event.title === title)!,
    rereads: () => stores.reads.rereads.getState().count,
  };
}

/**
 * The days count from the event that is passed, not from where it is shown now. Two changes made
 * from the same event do not add up.
 */
const changeOf = (event: CalendarEvent, days: number) =>
  toEventChange(event, movedEventOf(event, days, TAIPEI))!;

test("in a calendar with New York's time zone, clicking a day creates the event on that day", async () => {
  const { stores, http, tableId, viewId, daysOf } = await openCalendar({ zone: 'America/New_York' });
  // Midnight of the 8th in New York is 04:00 UTC. Midnight in Taipei would be 16:00 UTC on the
  // 7th, which is noon of the 7th in New York, so a mix-up of the zones would show as a wrong day.
  const pressed = day('08', 'America/New_York');
  stores.newEvent.getState().startOnRange({ start: pressed, end: pressed, allDay: true });
  const { row, seed, openCount } = stores.rowBox.store.getState();
  expect(row).toMatchObject({ id: null, custom_table_id: tableId });

  const fields = stores.lists.tableOf(tableId)!.fields;
  const { fieldId, value } = calendarSeedValue(
    { fieldId: seed.calendar!.fieldId, fields },
    seed.calendar!.range,
  )!;
  const { id } = await createRowMaker(http)(tableId, { kind: 'calendar', id: viewId });
  await saveFieldValues(http, id, { [fieldId]: value });
  // The box goes from the new row to the created one without being opened again, so `openCount`
  // stays the same and later saves with this number still belong to it.
  stores.rowBox.updated(await readRow(http, id), openCount);
  expect(stores.rowBox.store.getState()).toMatchObject({ row: { id }, isCreated: true, openCount });
  expect(await daysOf('')).toEqual(['08']);
});

test('two quick moves of an event are saved in order, and the event never jumps back', async () => {
  const { site, stores, daysOf, eventOf, rereads } = await openCalendar();
  const { move } = stores.eventMoves;
  const event = await eventOf('書展');
  const first = site.hold(rowEndpoints.saveValues);
  // Both moves start before either is awaited, and both count from the 5th: the first leads to the
  // 6th, the second to the 8th. The later one has to win.
  const moves = [move(changeOf(event, 1)), move(changeOf(event, 3))];
  await first.arrived();
  // The site still has the event on the 5th.
  expect(await daysOf('書展')).toEqual(['08', '09', '10']);
  // The held request has arrived but is not yet listed as asked, so the days above come from the
  // unsaved move.
  expect(site.askedFor(rowEndpoints.saveValues)).toEqual([]);
  first.release();
  await Promise.all(moves);
  // The events are read again once for both moves, not after each. A reading between the two could
  // bring back an older place.
  expect(rereads()).toBe(1);
  expect(await daysOf('書展')).toEqual(['08', '09', '10']);
});

test('a dragged end keeps the start that a colleague has set during the drag, and does nothing if it would lie before that', async () => {
  const { site, stores, eventOf, daysOf } = await openCalendar();
  // The second round starts from the result of the first. There the colleague moves the event to
  // the 12th, and an end on the 5th would lie before that start, so the event stays on the 12th.
  for (const [theirs, last, days] of [
    ['04', '08', ['04', '05', '06', '07', '08']],
    ['12', '05', ['12']],
  ] as const) {
    // Read before the colleague's edit, so the drag works from an outdated start. Only the end may
    // be taken from it.
    const fair = await eventOf('書展');
    const { rowId } = fair.extendedProps;
    const time = { start: at(`${theirs}T00:00`), end: at(`${theirs}T00:00`) };
    site.services.customData.edit(rowId, { values: { 時間: time } });
    await stores.eventMoves.move(toEventChange(fair, stretchedEventOf(fair, `2026-10-${last}`, TAIPEI)!)!);
    expect(await daysOf('書展')).toEqual(days);
  }
});

test('an end that is dragged again while it is being saved keeps the start that a colleague has set', async () => {
  const { site, stores, eventOf, daysOf } = await openCalendar();
  const moves: Promise<void>[] = [];
  const dragEnd = (event: CalendarEvent, last: string) =>
    moves.push(stores.eventMoves.move(toEventChange(event, stretchedEventOf(event, last, TAIPEI)!)!));
  const fair = await eventOf('書展');
  const time = { start: at('04T00:00'), end: at('04T00:00') };
  site.services.customData.edit(fair.extendedProps.rowId, { values: { 時間: time } });
  const held = site.hold(rowEndpoints.saveValues);
  dragEnd(fair, '2026-10-08');
  await held.arrived();
  // The event is read again while the first end is being saved, as the person drags what is shown
  // now. The second save must not bring back the start on the 5th, which `fair` had.
  dragEnd(await eventOf('書展'), '2026-10-09');
  held.release();
  await Promise.all(moves);
  expect(await daysOf('書展')).toEqual(['04', '05', '06', '07', '08', '09']);
});

test('an end that is dragged while an earlier move is being saved is saved as it is shown, also if the site refuses that move', async () => {
  const { site, stores, eventOf, daysOf } = await openCalendar();
  const { move } = stores.eventMoves;
  // The held save is answered with 500 after its release, and the next save goes through because
  // the disturbance lasts for one request.
  site.disturb({ path: rowEndpoints.saveValues.path, answer: { status: 500 }, times: 1 });
  const held = site.hold(rowEndpoints.saveValues);
  const moves = [move(changeOf(await eventOf('書展'), 1))];
  await held.arrived();
  const shown = await eventOf('書展');
  // The event is shown from the 6th to the 8th when its end is dragged to the 9th. Saving the end
  // alone would give the 5th to the 9th after the refusal, so the start that was shown has to be
  // saved too.
  moves.push(move(toEventChange(shown, stretchedEventOf(shown, '2026-10-09', TAIPEI)!)!));
  held.release();
  await Promise.all(moves);
  expect(await daysOf('書展')).toEqual(['06', '07', '08', '09']);
});

test('after a refused move, the event returns and the reason is shown until the row is moved again', async () => {
  const { site, stores, eventOf } = await openCalendar();
  const { move, store } = stores.eventMoves;
  const [fair, meeting] = [await eventOf('書展'), await eventOf('開會')];
  const line = () => store.getState().failure;

  const refuse = (answer: { status: number; body?: object }) =>
    site.disturb({ path: rowEndpoints.saveValues.path, answer });
  let stop = refuse({ status: 403 });
  await move(changeOf(fair, 1));
  stop();
  expect([line(), (await eventOf('書展')).start]).toEqual(['你沒有權限修改這個行程。', fair.start]);
  // A successful move of another row leaves the message in place, as it belongs to 書展. It goes
  // away when 書展 itself is moved.
  await move(changeOf(meeting, 1));
  expect(line()).not.toBe('');
  await move(changeOf(fair, 1));
  expect(line()).toBe('');

  // A 422 can carry a text for the field, and that text is shown instead of a sentence of the
  // calendar's own.
  stop = refuse({ status: 422, body: { errors: { 'values.1': ['這天不開門。'] } } });
  await move(changeOf(meeting, 1));
  stop();
  expect(line()).toBe('這天不開門。');
});

test('a move that is still being saved is also shown after the person has left and come back', async () => {
  const { site, stores, leave, comeBack, eventOf, readMonth, warnings } = await openCalendar();
  const held = site.hold(rowEndpoints.saveValues);
  site.disturb({ path: rowEndpoints.saveValues.path, answer: { status: 403 }, times: 1 });
  const before = await eventOf('開會');
  const change = changeOf(before, 1);
  const moved = stores.eventMoves.move(change);
  await held.arrived();
  // The first visit ends while its save is still held, so the second one begins with a change that
  // it did not start itself.
  leave();
  const next = await comeBack();
  const startNow = async () => (await readMonth(next)).find(({ title }) => title === '開會')!.start;
  expect(await startNow()).toBe(change.start);

  held.release();
  await moved;
  // The refusal comes when the first visit is over, so it is shown as a warning of the page, and
  // the second visit reads its events again to put the event back.
  expect([next.reads.rereads.getState().count, warnings]).toEqual([1, ['你沒有權限修改這個行程。']]);
  expect(await startNow()).toBe(before.start);
});

test('while the move of an event is being saved, the event is shown in its new month, even if that is only opened then', async () => {
  const { site, stores, leave, comeBack, eventOf } = await openCalendar();
  const held = site.hold(rowEndpoints.saveValues);
  const before = await eventOf('開會');
  // From the 8th of October, 30 days lead to the 7th of November and 31 to the 8th. Only the last
  // place may be shown.
  const moves = [30, 31].map((days) => stores.eventMoves.move(changeOf(before, days)));
  await held.arrived();
  const november = [day('31'), startOfDayIn(parseDate('2026-12-01'), TAIPEI)].map((time) =>
    time.toISOString(),
  );
  // The site still has the event in October, so its feed for November does not bring it by itself.
  // It has to be added from the unsaved move.
  const startsInNovember = async ({ reads } = stores) =>
    reads.withChanges(await reads.feed(november[0]!, november[1]!)).map(({ title, start }) => [title, start]);
  const moved = ['開會', changeOf(before, 31).start];
  expect(await startsInNovember()).toEqual([moved]);
  leave();
  const next = await comeBack();
  expect(await startsInNovember(next)).toEqual([moved]);

  held.release();
  await Promise.all(moves);
  expect(await startsInNovember(next)).toEqual([moved]);
});

test('while the new time of a row is being saved, the row is already added to the list without dates or removed from it', async () => {
  const { site, http, stores, leave, comeBack, viewId, fieldId, rowIds } = await openCalendar({
    undated: 32,
  });
  const visit = async ({ reads, undated }: typeof stores, from: string, to: string) => {
    await undated.reload();
    const events = await reads.feed(day(from).toISOString(), day(to).toISOString());
    // The returned function works on the events that were read once, so a test can compare what is
    // shown before, during and after a save without asking for the feed again.
    return () => [
      reads.withChanges(events).map(({ title, start }) => [title, start]),
      reads.places.undated(undated.store.getState().rows).map(({ title }) => title),
    ];
  };
  const shown = await visit(stores, '01', '31');
  const before = shown();
  const [events, lines] = before as [unknown[], string[]];
  expect([lines.length, lines[0]]).toEqual([30, '未定 31']);

  const time = { start: at('09T10:00'), end: null };
  /** Returns the function that lets the site answer. */
  const change = () => {
    let answer = () => {};
    const line = new Promise<void>((resolve) => (answer = resolve));
    // Each save names the former time beside the new one. 開會 goes from the 8th to no date, while
    // 未定 31 and 未定 0 go from no date to the 9th. All three wait for the same promise.
    const saves = (
      [
        [rowIds[1]!, { start: at('08T10:00'), end: at('08T11:00') }, null],
        [rowIds.at(-1)!, null, time],
        // The list is not read as far as this row.
        [rowIds[2]!, null, time],
      ] as const
    ).map(([rowId, former, value]) =>
      stores.unsaved.save(
        rowId,
        { field_values: { [fieldId]: value }, former: { [fieldId]: former } },
        async () => {
          await line;
          return saveFieldValues(http, rowId, { [fieldId]: value }, null, { kind: 'calendar', id: viewId });
        },
      ),
    );
    // Waits until all three saves are through, whether the site accepts or refuses them.
    return () => {
      answer();
      return Promise.allSettled(saves);
    };
  };
  const stop = site.disturb({ path: rowEndpoints.saveValues.path, answer: { status: 403 } });
  const refuse = change();
  // `events[1]` is 書展, which stays when 開會 loses its time. 開會 then heads the list, and 未定 31
  // leaves it for the calendar. 未定 0 is not shown as an event here, as neither the feed nor the
  // list had read it before the save.
  const after = [
    [events[1], ['未定 31', time.start]],
    ['開會', ...lines.slice(1)],
  ];
  expect(shown()).toEqual(after);
  await refuse();
  expect(shown()).toEqual(before);
  stop();

  const accept = change();
  leave();
  // The event was on the 8th, which is not read now.
  const next = await visit(await comeBack(), '09', '31');
  const [nextEvents, nextLines] = next() as [unknown[], string[]];
  // This feed was read after the saves had begun, so 未定 0 is shown as well, although the list does
  // not reach it.
  expect(nextEvents).toEqual([
    ['未定 31', time.start],
    ['未定 0', time.start],
  ]);
  expect(nextLines).toEqual(after[1]);
  await accept();
  // `next` still uses the events that were read before the saves were accepted, so the new times
  // must go on covering them.
  expect(next()).toEqual([nextEvents, nextLines]);
});

test('a row that has just got its first time can be dragged before the events are read again', async () => {
  const { http, stores, viewId, fieldId, rowIds, daysOf } = await openCalendar({
    undated: 1,
    isWithinDay: true,
  });
  const { reads, undated, unsaved, eventMoves } = stores;
  await undated.reload();
  const events = await reads.feed(day('01').toISOString(), day('31').toISOString());
  const values = { [fieldId]: { start: at('09T10:00'), end: at('09T11:00') } };
  await unsaved.save(rowIds.at(-1)!, { field_values: values }, () =>
    saveFieldValues(http, rowIds.at(-1)!, values, null, { kind: 'calendar', id: viewId }),
  );

  // The older `events` do not contain this row, so the event is made from the row in the list and
  // its saved time. It needs the same properties as one from the feed, or it could not be dragged.
  const event = reads.withChanges(events).find(({ title }) => title === '未定 0')!;
  // Its end cannot be dragged to another day.
  expect(event.extendedProps).toMatchObject({ editable: true, isRange: true, isWithinDay: true });
  await eventMoves.move(changeOf(event, 1));
  expect(eventMoves.store.getState().failure).toBe('');
  expect(await daysOf('未定 0')).toEqual(['10']);
});

test('a move whose response was lost has not failed', async () => {
  const { site, stores, daysOf, eventOf } = await openCalendar();
  // A lost response does not tell whether the time was saved, so it must not be reported as a
  // refusal. The event ends up on the 9th, one day after the 8th.
  site.disturb({ path: rowEndpoints.saveValues.path, loseResponse: true, times: 1 });
  await stores.eventMoves.move(changeOf(await eventOf('開會'), 1));
  expect(stores.eventMoves.store.getState().failure).toBe('');
  expect(await daysOf('開會')).toEqual(['09']);
});

test('the row that was pressed last opens, and is not confused with another one that is saved late', async () => {
  const { site, http, stores, viewId, eventOf } = await openCalendar();
  const { rowBox } = stores;
  const [fair, meeting] = [await eventOf('書展'), await eventOf('開會')];
  const press = (event: CalendarEvent) => stores.openClicked(event.extendedProps.rowId, event.title, viewId);

  const slow = site.hold(rowEndpoints.read);
  const first = press(fair);
  await slow.arrived();
  // This press is awaited to its end while the first is still held, so the hold covers just the
  // first read. When that one comes late, it must not replace 開會, and `openCount` stays at 1.
  await press(meeting);
  slow.release();
  await first;
  const { row, openCount } = rowBox.store.getState();
  expect([row?.title, openCount]).toEqual(['開會', 1]);

  // A blank row does not push out a row that is open. It is taken only after the box has been
  // closed.
  stores.newEvent.getState().startBlank();
  expect(rowBox.store.getState().row?.title).toBe('開會');
  rowBox.close(openCount);
  stores.newEvent.getState().startBlank();
  // The number is that of the closed box, so this late save must not replace the blank row that is
  // open now.
  rowBox.updated(await readRow(http, meeting.extendedProps.rowId), openCount);
  expect(rowBox.store.getState().row?.id).toBeNull();
});

test('a save during 釘選 is not replaced by the older row that 釘選 has read', async () => {
  const { site, http, stores, viewId, eventOf } = await openCalendar();
  const { rowId } = (await eventOf('開會')).extendedProps;
  const { store, togglePin, updated } = stores.rowBox;
  await stores.openClicked(rowId, null, viewId);
  // Held at the response, when the site has already read the row with its old title. Held any
  // earlier, it would read the new title and the test would prove nothing.
  const slow = site.hold(rowEndpoints.read, { at: 'response' });
  const pinning = togglePin();
  await slow.arrived();
  updated(await updateRow(http, rowId, { title: '潮間帶' }), store.getState().openCount);
  slow.release();
  await pinning;
  // Both changes have to survive: the title from the save and the pin from 釘選.
  expect(store.getState().row).toMatchObject({ title: '潮間帶', pinned_at: expect.any(String) });
});

test('封存 first saves what was typed, and a refusal is reported', async () => {
  const { site, stores, viewId, warnings, daysOf, eventOf } = await openCalendar();
  const { rowId } = (await eventOf('開會')).extendedProps;
  const { leave, store } = stores.rowBox;
  await stores.openClicked(rowId, null, viewId);
  // The callback tells whether the typed text was saved. On false the row stays open, so that the
  // text is not lost.
  await leave.archive(async () => false);
  expect(store.getState().row?.id).toBe(rowId);

  const stop = site.disturb({ path: rowEndpoints.archive.path, answer: { status: 403 } });
  await leave.archive(async () => true);
  stop();
  // Once the text is saved, the box closes even if the site refuses 封存, so the reason has to
  // appear as a warning of the page.
  expect([store.getState().row, warnings]).toEqual([null, ['你沒有權限這麼做。']]);

  await stores.openClicked(rowId, null, viewId);
  await leave.trash(async () => true);
  expect(await daysOf('開會')).toEqual([]);

  // The events were read while 垃圾桶 was selected, and are still shown after another selection. So the row opens as one
  // in the trash.
  stores.rowState.getState().pick('trash');
  // The result is not needed. The call is there to read the events while the trash is selected.
  await eventOf('開會');
  stores.rowState.getState().pick('rows');
  await stores.openClicked(rowId, null, viewId);
  expect(stores.trashedBox.getState().trashedRow).toMatchObject({ title: '開會', can_delete_forever: true });
});

test('after a view was saved or deleted, the events are read once, but not for a new name', async () => {
  const { http, stores, viewId, fieldIds, rereads } = await openCalendar();
  const { pick, feedKey, readKeys } = stores;
  const save = async (body: Parameters<typeof saveView>[3]) =>
    afterCalendarViewSaved(stores, await saveView(http, 'calendar', viewId, body), null, false);
  // Counts the rereads that the stores ask for. A new feed key is not counted, which is why
  // deleting the view gives 0 below.
  const readsOf = async (act: () => unknown) => {
    const before = rereads();
    await act();
    return rereads() - before;
  };
  expect(await readsOf(() => save({ name: '新的名字' }))).toBe(0);
  expect(await readsOf(() => save({ calendar_field_id: fieldIds.截止! }))).toBe(1);

  // When a deleted view is deselected, the key changes, so that the components read again.
  const key = feedKey();
  // Taken before the deletion, because the step after it needs the view itself.
  const [view] = pick.getState().shownViews();
  await deleteView(http, 'calendar', viewId);
  expect(await readsOf(() => afterCalendarViewDeleted(stores, view!))).toBe(0);
  expect(readKeys.getState().feedKey).not.toBe(key);
});

test('the rows without a date are read in batches, and a change in between is not lost', async () => {
  const { site, stores, rowIds } = await openCalendar({ undated: 45 });
  const { undated } = stores;
  const list = undated.store.getState;
  await undated.reload();
  expect(list()).toMatchObject({ lineCount: 45, tail: 'more' });
  expect(list().rows).toHaveLength(30);

  const held = site.hold(calendarEndpoints.undated);
  const more = undated.readMore();
  await held.arrived();
  // 未定 0 gets a date while the second batch is held. The batches no longer match what the site
  // has, so 44 rows have to remain, with none twice or left out.
  site.services.customData.edit(rowIds[2]!, { values: { 時間: { start: at('09T00:00'), end: null } } });
  const reread = undated.rereadQuietly();
  held.release();
  await Promise.all([more, reread]);
  expect(list()).toMatchObject({ lineCount: 44, tail: 'ended' });
  expect(list().rows).toHaveLength(44);
  expect(list().rows.map(({ id }) => id)).not.toContain(rowIds[2]);
});

test('the rows without a date stay listed as far as the person has scrolled, also after an event was moved or a row was closed', async () => {
  const { site, stores, viewId, rowIds, eventOf } = await openCalendar({ undated: 45 });
  const { undated, rowBox, eventMoves } = stores;
  await undated.reload();
  await undated.readMore();
  const lengths: number[] = [];
  // Notes the length at each update, so that a list that shrinks to its first 30 rows for a moment
  // is noticed too.
  undated.store.subscribe(({ rows }) => lengths.push(rows.length));
  const reads = () => site.askedFor(calendarEndpoints.undated).length;
  /** The list is read in two batches. */
  const expectReread = async (act: () => unknown) => {
    const before = reads();
    await act();
    // The act does not wait for the list, so the count is polled. The 45 rows come as 30 and 15,
    // which makes two requests.
    await expect.poll(() => reads() - before).toBe(2);
    // Awaits another reread, so that no request of this round falls into the count of the next.
    await undated.rereadQuietly();
  };

  await expectReread(async () => eventMoves.move(changeOf(await eventOf('開會'), 1)));
  await rowBox.openLinked(rowIds[40]!, viewId);
  await expectReread(() => rowBox.close(rowBox.store.getState().openCount));
  // The set also has to contain 45, so the check fails if the list was not updated at all.
  expect(new Set(lengths)).toEqual(new Set([45]));
});
