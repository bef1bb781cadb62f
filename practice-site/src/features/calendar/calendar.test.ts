/*
 * Checks the calendar's two feeds, dated events and undated rows, through the same client requests
 * that the calendar reads with. Both tests plant one table with two calendar views over it, one on
 * a range field and one on a single date, so that a row can be dated in one view and undated in
 * the other. The first test follows four rows through both feeds and then narrows them by a filter
 * and by field rights. The second walks the undated rows batch by batch and then continues from a
 * row that is gone.
 */
import { readCalendarFeed, readUndatedBatch } from '@velmora/core/calendar/calendar-requests';
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { SEEDED_PROJECTS } from '../people/seeded-projects';

/**
 * An empty viewIds does not mean no views: the first test gets lines from both views with it.
 */
const ALL = { viewIds: [], filter: null, rowState: 'rows' } as const;
/**
 * October in a zone eight hours ahead of UTC, so both bounds fall on 16:00 UTC of the day before.
 */
const OCTOBER = { start: '2026-09-30T16:00:00.000Z', end: '2026-10-31T16:00:00.000Z' };

async function openCalendar(rows: { title: string; values: Record<string, unknown> }[] | number) {
  const opened = await openSite();
  const { customData } = opened.site.services;
  const made = customData.makeTable({
    name: '活動',
    projectId: SEEDED_PROJECTS.atrium,
    fields: {
      時間: { type: 'datetime', datetime_mode: 'range' },
      截止: { type: 'datetime' },
      種類: { type: 'select', choices: { 講座: 'blue' } },
      人數: { type: 'number' },
    },
    rows,
  });
  // The two views differ only in their name and date field. The number is picked into the title
  // and its layout entry adds the suffix, so 24 turns 講座 into 講座 24人, while a row without a number
  // shows its title alone.
  const view = (name: string, field: string) =>
    customData.makeView({
      kind: 'calendar',
      tableId: made.tableId,
      name,
      field_layout: [
        { entry: fieldTokenOf(made.fieldIds.人數!), width: 'full', hidden: false, suffix: '人' },
      ],
      settings: {
        calendar_field_id: made.fieldIds[field]!,
        calendar_color_field_id: made.fieldIds.種類!,
        calendar_title_picks: ['title', fieldTokenOf(made.fieldIds.人數!)],
      },
    });
  return { ...opened, ...made, times: view('時間', '時間'), deadlines: view('截止', '截止') };
}

test('a row is an event in each view whose date field it fills, and an undated row in the others', async () => {
  const { http, site, times, deadlines, rowIds, fieldIds } = await openCalendar([
    {
      title: '講座',
      values: {
        時間: { start: '2026-10-03T02:00:00.000Z', end: '2026-10-03T04:00:00.000Z' },
        截止: '2026-10-01T16:00:00.000Z',
        種類: '講座',
        人數: 24,
      },
    },
    // This event ends at the first moment of October. That day belongs to the event too, so it is shown in October.
    { title: '跨月', values: { 時間: { start: '2026-09-27T16:00:00.000Z', end: OCTOBER.start } } },
    { title: '以後', values: { 時間: { start: OCTOBER.end, end: '2026-11-02T16:00:00.000Z' } } },
    { title: '未定', values: {} },
  ]);
  const { events } = await readCalendarFeed(http, { ...OCTOBER, ...ALL });
  // The lecture fills both date fields and gives two events, so an event's id cannot be the row's
  // id alone.
  expect(new Set(events.map(({ id }) => id)).size).toBe(3);
  expect(events.map(({ title, extendedProps: { viewId } }) => [title, viewId === times])).toEqual([
    ['跨月', true],
    ['講座 24人', true],
    ['講座 24人', false],
  ]);
  expect(events.find(({ extendedProps }) => extendedProps.viewId === deadlines)).toMatchObject({
    start: '2026-10-01T16:00:00.000Z',
    end: null,
    color: 'blue',
    extendedProps: {
      rowId: rowIds[0],
      fieldId: fieldIds.截止,
      isRange: false,
      editable: true,
      canDeleteForever: true,
    },
  });

  // 以後 starts exactly at the end of October and is missing from the events above, yet its range
  // field is filled, so it is undated only in the deadline view.
  const { lines, lineCount, next } = await readUndatedBatch(http, ALL);
  expect(lines.map(({ title, viewId }) => `${title} ${viewId === times ? '時間' : '截止'}`)).toEqual([
    '未定 時間',
    '未定 截止',
    '以後 截止',
    '跨月 截止',
  ]);
  expect([lineCount, next]).toEqual([4, null]);

  // Filters are keyed by view. Of the two events in this view, only 講座 contains 講.
  const filter = { view_filters: { [times]: { title: { contains: '講' } } } };
  const filtered = await readCalendarFeed(http, { ...OCTOBER, ...ALL, viewIds: [times], filter });
  expect(filtered.events.map(({ title }) => title)).toEqual(['講座 24人']);

  // The calendar must not tell a row's date to somebody who may not see the date field.
  site.tables.tableViews.patch(times, { fieldGrants: { [fieldTokenOf(fieldIds.時間!)]: [] } });
  expect((await readCalendarFeed(http, { ...OCTOBER, ...ALL, viewIds: [times] })).events).toEqual([]);
});

test('undated rows come in batches, and asking for those after a deleted row is refused', async () => {
  const { http, site, times, rowIds } = await openCalendar(
    Array.from({ length: 70 }, (_, at) => ({ title: `第 ${at} 筆`, values: {} })),
  );
  const scope = { ...ALL, viewIds: [times] };
  const titles: (string | null)[] = [];
  let after: string | null = null;
  do {
    // The written type is needed because the batch is requested with after, which is itself
    // assigned from the batch.
    const batch: Awaited<ReturnType<typeof readUndatedBatch>> = await readUndatedBatch(http, scope, after);
    // Only the first batch carries the total; later ones answer null.
    expect(batch.lineCount).toBe(after === null ? 70 : null);
    titles.push(...batch.lines.map(({ title }) => title));
    after = batch.next;
  } while (after !== null);
  // Seventy different titles show that no row is lost where one batch ends and the next begins.
  expect(new Set(titles).size).toBe(70);

  const { next } = await readUndatedBatch(http, scope);
  // The part of the cursor behind the colon is a row's id, which the next line confirms before
  // that row is removed.
  const [, last = ''] = next!.split(':');
  expect(rowIds).toContain(last);
  site.tables.customRows.remove(last);
  await expect(readUndatedBatch(http, scope, next)).rejects.toMatchObject({
    status: 422,
    data: { errors: { after: expect.anything() as unknown } },
  });
});
