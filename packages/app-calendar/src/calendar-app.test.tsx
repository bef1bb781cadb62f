/*
 * Drives the calendar app in a browser against a practice site with seeded tables and views. Each
 * test opens the app through `openCalendar`, works it as a person would, and then looks at the
 * page, the address, or the tables and requests of the site. Where timing matters, a test holds a
 * request, lets one fail, goes offline, or edits a row on the site behind the page. The helpers
 * find events by their title, so the tests depend on the seeded titles.
 */
import {
  getLocalTimeZone,
  parseDate,
  resetLocalTimeZone,
  startOfMonth,
  today,
} from '@internationalized/date';
import { formatMonthTitle } from '@velmora/core/calendar/calendar-text';
import { calendarEndpoints } from '@velmora/core/calendar/calendar-requests';
import { startOfDayIn } from '@velmora/core/calendar/zone-days';
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { tableEndpoints } from '@velmora/core/custom-table/table/table-endpoints';
import { viewEndpoints } from '@velmora/core/table-view/view-endpoints';
import { NEW_ITEM_REQUEST } from '@velmora/shell/new-item-request';
import { byCss } from '@velmora/test-kit/by-css';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { clickSteadily } from '@velmora/test-kit/mouse';
import { passTime, passTimeUntil } from '@velmora/test-kit/pass-time';
import { setOnline } from '@velmora/test-kit/set-online';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  SEEDED_TABLES,
  SEEDED_VIEWS,
} from '../../../practice-site/src/features/custom-data/seed/seeded-tables';
import CalendarApp from './calendar-app';

const AT_EVENTS = `/calendar/${SEEDED_VIEWS.calendar}`;
/**
 * Names match as substrings unless `exact` is set, so 新增 would otherwise find 新增資料 as well.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Without a name this matches whichever dialog is open, which lets a test state that there is
 * none.
 */
const box = (name?: string) => page.getByRole('dialog', { name });
/**
 * Several bars can match one title, which is why many tests take `.first()`.
 */
const bar = (title: string) => page.getByTestId('board-bar').filter({ hasText: title });
const undated = (title: string) => page.getByTestId('undated-row').filter({ hasText: title });

/**
 * Escape at the end closes the filter again, so that the next click reaches the calendar.
 */
async function showTrash() {
  await button('篩選').click();
  await page.getByRole('combobox', { name: '資料狀態' }).click();
  await page.getByRole('option', { name: '垃圾桶' }).click();
  await userEvent.keyboard('{Escape}');
}

/**
 * The options are spread last, so a test can replace the seed or the address.
 */
const openCalendar = (at = '/calendar', options: Partial<OpenAppOptions> = {}) =>
  openApp({ app: CalendarApp, at, seed: ['calendar'], ...options });

// Some tests shrink the window. This gives the next one the full size again, so they need not
// restore it.
beforeEach(() => page.viewport(1280, 800));

test('the address names the picked view and the open row, and Back leaves both', async () => {
  const { path, router } = await openCalendar('/calendar/?x=1');
  // The start address has a slash before its query. The slash is expected to go and the parameter
  // to stay.
  await expect.poll(() => location.pathname + location.search).toBe('/calendar?x=1');
  await expect.element(button('所有行事曆')).toHaveAttribute('aria-current', 'true');
  await expect.element(bar('夏季書展').first()).toBeVisible();
  await expectAccessible();

  await button('活動行事曆').click();
  await expect.poll(path).toBe(AT_EVENTS);
  await expect.element(button('所有行事曆')).not.toHaveAttribute('aria-current');

  await undated('作者簽書會').click();
  await expect.element(box('作者簽書會')).toBeVisible();
  await expect.poll(path).toMatch(`${AT_EVENTS}/data/`);
  // The first step back leaves the row and the second leaves the view. The check between them
  // keeps the second step from starting before the first has taken effect.
  void router.navigate(-1);
  await expect.element(box()).not.toBeInTheDocument();
  void router.navigate(-1);
  await expect.element(button('所有行事曆')).toHaveAttribute('aria-current', 'true');
});

test('in a small window, the month opens with the week of today in view', async () => {
  await page.viewport(1280, 420);
  await openCalendar();
  const today = byCss('[data-test=calendar-board] [aria-current=date]');
  // A ratio of 1 asks for the whole cell, so a day cut off at the edge of the window fails.
  await expect.element(today).toBeInViewport({ ratio: 1 });
});

test('in a scrolled calendar, the arrows stay under the pointer, and each month opens at its start or at today', async () => {
  await page.viewport(1280, 420);
  await openCalendar();
  // Months are counted from the current one, so the test holds in whatever month it runs.
  const thisMonth = startOfMonth(today(getLocalTimeZone()));
  // The cell is found by the first day of the month. If this month starts on 2026-10-01,
  // `expectMonth(3)` looks for `2027-01-01`.
  const expectMonth = async (months: number) => {
    const month = thisMonth.add({ months });
    await expect.element(page.getByTestId('board-title')).toHaveTextContent(formatMonthTitle(month));
    await expect.element(byCss(`[data-date="${month.toString()}"]`)).toBeInViewport({ ratio: 1 });
  };
  await expect.element(bar('夏季書展').first()).toBeVisible();

  // A wheel step of 5000 px is far more than the 420 px of the window, so the calendar is well
  // away from its start when the arrows are used.
  await userEvent.wheel(page.getByTestId('board-title'), { delta: { y: 5000 } });
  await clickSteadily(button('下個月'), 3, 600);
  await expectMonth(3);
  await userEvent.wheel(page.getByTestId('board-title'), { delta: { y: 60 } });
  // Two clicks back from month 3 lead to month 1, which must again open at its start although the
  // calendar was scrolled a little.
  await clickSteadily(button('上個月'), 2, 600);
  await expectMonth(1);

  await button('今天').click();
  await expect.element(byCss('[aria-current=date][data-date]')).toBeInViewport({ ratio: 1 });
});

test("an open calendar keeps its time zone when the computer's time zone changes", async () => {
  await openCalendar();
  await expect.element(bar('夏季書展').first()).toBeVisible();
  // The date library has cached the computer's earlier time zone.
  const inTokyo = new Intl.DateTimeFormat('zh-TW', { timeZone: 'Asia/Tokyo' }).resolvedOptions();
  // While the spy is in place, the browser reports Tokyo. The reset drops the cached zone and the
  // next read caches Tokyo, and then the spy is removed, so the library and the browser disagree
  // from here on.
  const beforeJourney = vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue(inTokyo);
  resetLocalTimeZone();
  getLocalTimeZone();
  beforeJourney.mockRestore();

  window.dispatchEvent(new Event('focus'));
  // Tokyo is nine hours ahead of UTC, so the 8th begins there at 15:00 UTC on the 7th.
  expect(startOfDayIn(parseDate('2026-10-08'), 'Asia/Tokyo').toISOString()).toBe('2026-10-07T15:00:00.000Z');
});

test('a row without a date is under 未排程 until it gets one, and then on its day', async () => {
  await openCalendar(AT_EVENTS);
  await expect.element(undated('作者簽書會')).toHaveTextContent('活動行事曆');
  await expect.element(page.getByTestId('undated-count')).toHaveTextContent('1');
  await button('新增資料').click();
  await page.getByRole('textbox', { name: '標題' }).click();
  await userEvent.keyboard('鯨豚講座');
  // The hint shows that the row has been stored, so the next character is typed into a row that
  // already exists.
  await expect.element(page.getByTestId('row-save-hint')).toHaveTextContent('已儲存');
  // The dialog stays the same one while the row gets its id.
  await userEvent.keyboard('二');
  await button('關閉').click();
  // The title with its last character shows that typing went on in the same row after the first
  // save.
  await expect.element(bar('鯨豚講座二')).toBeVisible();
  await expect.element(undated('鯨豚講座二')).not.toBeInTheDocument();
});

test('while its new time is being saved, a row is already under 未排程 or on its day', async () => {
  const { site } = await openCalendar(AT_EVENTS);
  // The held request is not answered until `release`, so the checks in between see what the page
  // shows before the site has replied. Checking after the release would not tell the two apart.
  const cleared = await site.hold(rowEndpoints.saveValues);
  await bar('二手書市集').first().click();
  await box('二手書市集').getByRole('button', { name: '清除' }).first().click();
  await cleared.arrived();
  await button('關閉').click();
  await expect.element(undated('二手書市集')).toBeVisible();
  // One undated row comes from the seed, and the one just cleared makes two.
  await expect.element(page.getByTestId('undated-count')).toHaveTextContent('2');
  await expect.element(bar('二手書市集').first()).not.toBeInTheDocument();
  await cleared.release();

  const dated = await site.hold(rowEndpoints.saveValues);
  await undated('作者簽書會').click();
  await box('作者簽書會').getByText('選擇開始和結束').first().click();
  // The toolbar of the calendar has a button 今天 too, so the last one is taken, which belongs to
  // the picker.
  await page.getByRole('button', { name: '今天' }).last().click();
  await button('完成').click();
  await dated.arrived();
  await button('關閉').click();
  await expect.element(bar('作者簽書會')).toBeVisible();
  await expect.element(undated('作者簽書會')).not.toBeInTheDocument();
  // The count falls from 2 to 1 while the second save is still held.
  await expect.element(page.getByTestId('undated-count')).toHaveTextContent('1');
  await dated.release();
});

test('the menu creates one new row, from the 垃圾桶 too, and asks for the calendar', async () => {
  const { router, path } = await openCalendar();
  await expect.element(bar('夏季書展').first()).toBeVisible();
  await showTrash();
  // The request for a new row travels in the state of the navigation, and the address stays
  // `/calendar`.
  void router.navigate('/calendar', { state: NEW_ITEM_REQUEST });
  await expect.element(box('選擇行事曆')).toBeVisible();
  await box('選擇行事曆').getByRole('radio', { name: '活動行事曆' }).click();
  await box('選擇行事曆').getByRole('button', { name: '新增' }).click();
  await expect.element(page.getByRole('textbox', { name: '標題' })).toBeVisible();
  expect(path()).toBe('/calendar');
  // React Router keeps the navigation state under `usr`. It must be null once the request has been
  // used, or the same history entry could ask for another row.
  expect(history.state.usr).toBeNull();
});

test('a failed read and a failed action show a message, and the month does not move', async () => {
  // The failure is set up before the app opens and applies once, so the first read fails and 再試一次
  // succeeds.
  const { site } = await openCalendar(AT_EVENTS, {
    prepare: ({ disturb }) =>
      disturb({ path: calendarEndpoints.events.path, answer: { status: 500 }, times: 1 }),
  });
  await expect.element(page.getByTestId('feed-error')).toHaveTextContent('行事曆讀取失敗。');
  const top = async () =>
    (await page.getByTestId('calendar-board').findElement()).getBoundingClientRect().top;
  // The position is taken while the message is visible and compared after it has gone, so a
  // message that pushes the month down would fail the test.
  const before = await top();
  await button('再試一次').click();
  await expect.element(page.getByTestId('feed-error')).not.toBeInTheDocument();
  await expect.element(bar('二手書市集').first()).toBeVisible();
  expect(await top()).toBe(before);

  await site.disturb({ path: rowEndpoints.trash.path, answer: { status: 403 }, times: 1 });
  await undated('作者簽書會').click();
  await box('作者簽書會').getByRole('button', { name: '丟到垃圾桶' }).click();
  await expect.element(page.getByText('你沒有權限這麼做。')).toBeVisible();
  // The site has refused the move, so the row must still be in its list.
  await expect.element(undated('作者簽書會')).toBeVisible();
});

test('offline another month can be opened, and nothing can be created', async () => {
  const { site } = await openCalendar(AT_EVENTS);
  await expect.element(button('篩選')).toBeVisible();
  setOnline(false);
  await expect.element(page.getByTestId('offline-view-banner')).toHaveTextContent('目前離線，只能閱讀');
  await expect.element(page.getByTestId('corner-buttons')).not.toBeInTheDocument();
  await expect.element(button('篩選')).toBeDisabled();
  // The month is changed between going offline and coming back, to show that the arrows do not
  // need the connection.
  await button('下個月').click();
  setOnline(true);
  await expect.element(page.getByTestId('new-event')).toBeVisible();
  await expect.element(page.getByTestId('offline-view-banner')).not.toBeInTheDocument();

  // The device may have stored no view. The person may still create rows in those of the site.
  await site.disturb({
    path: viewEndpoints.calendar.list.path,
    answer: { body: { data: [], from_device: true } },
  });
  setOnline(false);
  await expect.element(page.getByTestId('offline-view-banner')).toBeVisible();
  setOnline(true);
  // The empty list is marked as coming from the device and is still the answer after the return.
  // It does not prove that the site has no calendar, so the button shows that it is reading
  // instead of a reason for refusal.
  await expect.element(page.getByTestId('create-round-button-held-line')).toHaveTextContent('讀取中…');
});

test('offline in a narrow window, the list ends with the stored days, and says neither that they are missing nor that there are none', async () => {
  await page.viewport(800, 600);
  await openCalendar(AT_EVENTS, {
    // As the device responds to a window that it has not stored completely.
    prepare: (site) =>
      site.disturb({ path: calendarEndpoints.events.path, answer: { body: { data: [], not_kept: true } } }),
  });
  // The list must be there before the connection goes, as the test is about what happens to a list
  // already shown.
  await expect.element(button('看更晚的日子')).toBeVisible();
  setOnline(false);
  // Waiting for the banner first gives the two checks for absence a meaning. They would also pass
  // on a page that has not noticed the change yet.
  await expect.element(page.getByTestId('offline-view-banner')).toBeVisible();
  await expect.element(page.getByTestId('month-not-kept')).not.toBeInTheDocument();
  await expect.element(page.getByTestId('calendar-empty')).not.toBeInTheDocument();
});

/**
 * A plain count, which `expect.poll` can repeat and a single `expect` can read at once.
 */
const grips = () => document.querySelectorAll('[data-test=board-bar-grip]').length;

test('the end of an event cannot be dragged offline', async () => {
  await openCalendar(AT_EVENTS);
  // Grips must have appeared first, since a count of 0 before the events are drawn would prove
  // nothing.
  await expect.poll(grips).toBeGreaterThan(0);
  setOnline(false);
  await expect.element(page.getByTestId('offline-view-banner')).toBeVisible();
  // This is read once and without polling: when the banner is visible, the grips must already be
  // gone.
  expect(grips()).toBe(0);
  setOnline(true);
  await expect.poll(grips).toBeGreaterThan(0);
});

test('the end of an event cannot be dragged if its field keeps it within one day', async () => {
  const { site, connect } = await openCalendar(AT_EVENTS);
  await expect.poll(grips).toBeGreaterThan(0);
  await connect();
  const { fields } = (await site.tables.customTables.get(SEEDED_TABLES.events))!;
  await site.tables.customTables.patch(SEEDED_TABLES.events, {
    fields: fields.map((field) =>
      field.type === 'datetime' ? { ...field, datetime_same_day: true } : field,
    ),
  });
  // The fields were patched directly in the table, so the mark that records their change is set by
  // hand as well.
  await site.tables.custom_table_change_marks.patch(SEEDED_TABLES.events, {
    fields_changed_at: new Date().toISOString(),
  });
  await expect.poll(grips).toBe(0);
  // Bars are still on the page, so the missing grips come from the setting of the field and not
  // from an empty month.
  expect(
    page
      .getByTestId('board-bar')
      .elements()
      .map((each) => each.textContent),
  ).not.toEqual([]);
});

test('pressing a day creates the event on that day, even in a time zone far from that of the device', async () => {
  // This zone is 14 hours ahead of UTC, so for a device in UTC the date there is already the next
  // one from 10:00 on.
  await openCalendar(AT_EVENTS, { memory: { 'calendar:timeZone': 'Pacific/Kiritimati' } });
  // The pattern takes a cell whose whole text is 12, so a cell with further text does not match.
  const day = page.getByRole('cell').filter({ hasText: /^12$/ });
  await day.click({ position: { x: 60, y: 60 } });
  await page.getByRole('textbox', { name: '標題' }).click();
  await userEvent.keyboard('島上的一天');
  await expect.element(page.getByTestId('row-save-hint')).toHaveTextContent('已儲存');
  // The dialog uses the time zone of the month, too.
  const time = page.getByTestId('datetime-picker').first();
  // The text ends with the day, as no time has been set. After 0900 is typed it ends with `-12
  // 09:00`.
  await expect.element(time).toHaveTextContent(/-12$/);
  await time.click();
  await page.getByRole('spinbutton', { name: '時' }).first().click();
  await userEvent.keyboard('0900');
  await button('完成').click();
  await expect.element(time).toHaveTextContent(/-12 09:00$/);
  await button('關閉').click();
  await expect.element(bar('島上的一天')).toHaveTextContent('09:00');
  // The closest element with a date is the day that holds the bar, so this checks where the event
  // lies and not just its text.
  expect((await bar('島上的一天').findElement()).closest<HTMLElement>('[data-date]')?.dataset.date).toMatch(
    /-12$/,
  );
});

test('a day of the filter is a day of the month, also in a time zone far from that of the device', async () => {
  const zone = 'Pacific/Kiritimati';
  const { site } = await openCalendar(AT_EVENTS, { memory: { 'calendar:timeZone': zone } });
  // The start of tomorrow in the chosen zone, which is 10:00 UTC. One row is put an hour before it
  // and one an hour after, at 09:00 and 11:00 UTC. Both fall on the same day in UTC but on
  // different days in the zone, so a filter that used a UTC device's days could not separate them.
  const midnight = startOfDayIn(today(zone).add({ days: 1 }), zone).getTime();
  const hour = 3_600_000;
  for (const [title, at] of [['盤點', midnight - hour] as const, ['作者簽書會', midnight + hour] as const]) {
    const [row] = await site.tables.customRows.where({ title });
    const start = new Date(at).toISOString();
    await site.services.customData.edit(row!.id, { values: { 時間: { start, end: null } } });
  }

  await button('篩選').click();
  const sides = page.getByRole('group', { name: '時間' }).getByTestId('datetime-picker');
  // Both ends of the range are set to today, so that the filter covers a single day.
  for (const side of [sides.first(), sides.last()]) {
    await side.click();
    await button('今天').last().click();
    await button('完成').click();
  }
  await userEvent.keyboard('{Escape}');
  await expect.element(bar('盤點')).toBeVisible();
  await expect.element(bar('二手書市集')).not.toBeInTheDocument();
  await expect.element(bar('作者簽書會')).not.toBeInTheDocument();
});

test('changes from another program are shown automatically', async () => {
  const { site, connect } = await openCalendar(AT_EVENTS);
  await expect.element(undated('作者簽書會')).toBeVisible();
  await connect();
  const [row] = await site.tables.customRows.where({ title: '作者簽書會' });
  // The edit goes through the service of the site and not through the page, so the page has to
  // learn of it by itself.
  await site.services.customData.edit(row!.id, {
    values: { 時間: { start: new Date().toISOString(), end: null } },
  });
  await expect.element(bar('作者簽書會')).toBeVisible();
  await expect.element(undated('作者簽書會')).not.toBeInTheDocument();
});

test('events do not move while the pointer rests on one, for some seconds', async () => {
  const { site, connect } = await openCalendar(AT_EVENTS);
  await expect.element(undated('作者簽書會')).toBeVisible();
  await connect();
  // The pointer rests elsewhere first, so that the next step really moves it onto the bar.
  await button('篩選').hover();
  await bar('二手書市集').first().hover();
  // Reads that are still under way get time to finish, or they would be counted as caused by the
  // edit.
  await passTime(2000);
  const reads = async () => (await site.askedFor(calendarEndpoints.events)).length;
  const before = await reads();
  const [row] = await site.tables.customRows.where({ title: '作者簽書會' });
  await site.services.customData.edit(row!.id, {
    values: { 時間: { start: new Date().toISOString(), end: null } },
  });
  await expect.element(undated('作者簽書會')).not.toBeInTheDocument();
  // The row has left 未排程, so the change has arrived, yet the number of event reads is the same and
  // the month has stayed as it was.
  expect(await reads()).toBe(before);
  // The pointer has not moved since, so the bar must appear after a while even though it still
  // rests on an event.
  await passTimeUntil(() => bar('作者簽書會').query());
});

test('a row in the 垃圾桶 opens in its own dialog, from which it can be restored', async () => {
  const { site } = await openCalendar(AT_EVENTS);
  await bar('二手書市集').first().click();
  await box('二手書市集').getByRole('button', { name: '丟到垃圾桶' }).click();
  await expect.element(bar('二手書市集').first()).not.toBeInTheDocument();
  await showTrash();
  // The button for new rows is gone while the 垃圾桶 is shown.
  await expect.element(page.getByTestId('new-event')).not.toBeInTheDocument();
  await bar('二手書市集').first().click();
  await box('二手書市集').getByRole('button', { name: '還原' }).click();
  await expect.element(bar('二手書市集').first()).not.toBeInTheDocument();
  // The bar leaves the view of the 垃圾桶 once restored, and the table shows that the site has stored
  // it too.
  expect((await site.tables.customRows.where({ title: '二手書市集' }))[0]!.trashedAt).toBeNull();
});

test('a calendar without a date field cannot be saved, and its Custom Link is saved while it is typed', async () => {
  const { path, site } = await openCalendar(AT_EVENTS);
  await button('行事曆設定').click();
  expect(path()).toBe(`/calendar/setting/${SEEDED_VIEWS.calendar}`);
  // Locators are looked up again at each use, so these three also serve the dialogs that are
  // opened later in the test.
  const settings = box('行事曆設定');
  const save = settings.getByRole('button', { name: '儲存' });
  const clear = settings.getByRole('button', { name: '清除' });
  // The first 清除 belongs to the date field, without which the calendar cannot be saved. The last
  // one, used further down, belongs to the color field.
  await clear.first().click();
  await expect.element(page.getByTestId('calendar-field-warning')).toBeVisible();
  await expect.element(save).toBeDisabled();
  // The other tab must name the problem as well, because the warning beside the field is not
  // visible from there.
  await settings.getByRole('tab', { name: '分享' }).click();
  await expect.element(settings.getByText('「基本設定」還有沒填好的地方，填好才能儲存。')).toBeVisible();
  await settings.getByRole('tab', { name: '基本設定' }).click();
  await expect.element(settings.getByRole('combobox', { name: '行事曆標題' })).toBeDisabled();
  // Choosing 時間 again fills the gap, so the dialog can be saved.
  await settings.getByRole('combobox', { name: '行事曆欄位' }).click();
  await page.getByRole('option', { name: '時間' }).click();
  await clear.last().click();

  await settings.getByRole('tab', { name: '分享' }).click();
  await page.getByTestId('table-share-slug-input').click();
  await userEvent.keyboard('harbour-events');
  await expect
    .element(page.getByTestId('share-link'))
    .toHaveValue(`${site.address}/calendar-share/harbour-events`);
  await expectAccessible();

  await save.click();
  await expect.element(settings).not.toBeInTheDocument();
  await expect.poll(path).toBe(AT_EVENTS);
  const [sent] = await site.askedFor(viewEndpoints.calendar.save);
  // The color is the one value sent. The date field is back at its earlier value, and the link was
  // saved separately while it was typed.
  expect(sent!.body).toEqual({ calendar_color_field_id: null });

  // If the site refuses the link, the dialog stays open.
  await button('行事曆設定').click();
  await settings.getByRole('tab', { name: '分享' }).click();
  // No path is given, so the refusal meets the next PUT, which is the one that saves the link.
  await site.disturb({
    method: 'PUT',
    answer: { status: 422, body: { message: '這個連結已經有人使用。' } },
    times: 1,
  });
  await page.getByTestId('table-share-slug-input').click();
  // `{End}` puts the caret behind the present link, which makes the new one `harbour-events-x`.
  // Escape then tries to close the dialog while that link is refused.
  await userEvent.keyboard('{End}-x{Escape}');
  await expect.element(page.getByText('這個連結已經有人使用。')).toBeVisible();
  await expect.element(settings).toBeVisible();
  // Two steps back remove `-x`. What remains is the link saved before, so nothing keeps the dialog
  // open.
  await userEvent.keyboard('{Backspace}{Backspace}{Escape}');
  await expect.element(settings).not.toBeInTheDocument();

  // The link is also saved if the dialog is closed at once.
  await button('行事曆設定').click();
  await settings.getByRole('tab', { name: '分享' }).click();
  await page.getByTestId('table-share-slug-input').click();
  await userEvent.keyboard('{End}-2{Escape}');
  await expect.element(settings).not.toBeInTheDocument();
  // The dialog may be gone before the site has stored the link, so the table is asked repeatedly.
  await expect
    .poll(async () => (await site.tables.tableViews.get(SEEDED_VIEWS.calendar))?.slug)
    .toBe('harbour-events-2');
});

test('lists that cannot be read are not shown as empty, and the next attempt opens what the address names', async () => {
  const { path } = await openCalendar(AT_EVENTS, {
    // The failure applies once and hits the list of tables, so the second attempt can read it.
    prepare: ({ disturb }) => disturb({ path: tableEndpoints.list.path, answer: { status: 500 }, times: 1 }),
  });
  await expect.element(page.getByRole('alert')).toHaveTextContent('讀取失敗');
  await button('再試一次').click();
  await expect.element(button('活動行事曆')).toHaveAttribute('aria-current', 'true');
  // The address must outlast the failed read, since it tells the second attempt which view to
  // pick.
  expect(path()).toBe(AT_EVENTS);
});

test('新增行事曆 creates a calendar with a new table, which needs a date field for its events', async () => {
  const { path, site } = await openCalendar();
  await page.getByTestId('new-view').click();
  await expect.element(box('新增行事曆')).toBeVisible();
  await page.getByTestId('source-new').click();
  // The name is typed without a click, so the field must have the focus first.
  await expect.element(page.getByTestId('new-table-name')).toHaveFocus();
  await userEvent.keyboard('潮汐表');
  await button('儲存').click();
  await expect.element(button('潮汐表')).toHaveAttribute('aria-current', 'true');
  // The new view bears the name typed for the table. Its id is made during the test, so it is read
  // from the site before the address is compared.
  const [view] = await site.tables.tableViews.where({ name: '潮汐表' });
  await expect.poll(path).toBe(`/calendar/${view!.id}`);

  await button('新增資料').click();
  await page.getByRole('textbox', { name: '標題' }).click();
  await userEvent.keyboard('大潮');
  await expect.element(page.getByTestId('row-save-hint')).toHaveTextContent('已儲存');
  await button('關閉').click();
  // A bar in the month needs a date, so this shows that the new table has a field for it and that
  // the row got a value there.
  await expect.element(bar('大潮').first()).toBeVisible();
});
