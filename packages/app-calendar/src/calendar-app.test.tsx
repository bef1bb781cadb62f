import { calendarEndpoints } from '@velmora/core/calendar/calendar-requests';
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { NEW_ITEM_REQUEST } from '@velmora/shell/new-item-request';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { setOnline } from '@velmora/test-kit/set-online';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SEEDED_VIEWS } from '../../../practice-site/src/features/custom-data/seed/seeded-tables';
import CalendarApp from './calendar-app';

const AT_EVENTS = `/calendar/${SEEDED_VIEWS.calendar}`;
const button = (name: string) => page.getByRole('button', { name, exact: true });
const box = (name?: string) => page.getByRole('dialog', { name });
const bar = (title: string) => page.getByTestId('board-bar').filter({ hasText: title });
const undated = (title: string) => page.getByTestId('undated-row').filter({ hasText: title });

const openCalendar = (at = '/calendar', options: Partial<OpenAppOptions> = {}) =>
  openApp({ app: CalendarApp, at, seed: ['calendar'], ...options });

beforeEach(() => page.viewport(1280, 800));

test('the address names the picked view and the open row, and Back leads out of both', async () => {
  const { path, router } = await openCalendar('/calendar/?x=1');
  await expect.poll(() => location.pathname + location.search).toBe('/calendar?x=1');
  await expect.element(button('所有行事曆')).toHaveAttribute('aria-current', 'true');
  await expect.element(bar('夏季書展').first()).toBeVisible();
  await expectAccessible();

  await button('活動行事曆').click();
  await expect.poll(path).toBe(AT_EVENTS);
  await expect.element(button('所有行事曆')).not.toHaveAttribute('aria-current');

  await undated('作者簽書會').click();
  await expect.element(box('作者簽書會')).toBeVisible();
  expect(path()).toMatch(`${AT_EVENTS}/data/`);
  void router.navigate(-1);
  await expect.element(box()).not.toBeInTheDocument();
  void router.navigate(-1);
  await expect.element(button('所有行事曆')).toHaveAttribute('aria-current', 'true');
});

test('a row without a date stands under 未排程 until it gets one, and then on its day', async () => {
  await openCalendar(AT_EVENTS);
  await expect.element(undated('作者簽書會')).toHaveTextContent('活動行事曆');
  await expect.element(page.getByTestId('undated-count')).toHaveTextContent('1');
  await button('新增資料').click();
  await page.getByRole('textbox', { name: '標題' }).click();
  await userEvent.keyboard('鯨豚講座');
  await expect.element(page.getByTestId('row-save-hint')).toHaveTextContent('已儲存');
  // The box stays the same one while the row gets its id.
  await userEvent.keyboard('二');
  await button('關閉').click();
  await expect.element(bar('鯨豚講座二')).toBeVisible();
  await expect.element(undated('鯨豚講座二')).not.toBeInTheDocument();
});

test('the menu asks for a new row once, from 垃圾桶 too, and asks into which calendar it goes', async () => {
  const { router, path } = await openCalendar();
  await expect.element(bar('夏季書展').first()).toBeVisible();
  void router.navigate('/calendar', { state: NEW_ITEM_REQUEST });
  await expect.element(box('選擇行事曆')).toBeVisible();
  await box('選擇行事曆').getByRole('radio', { name: '活動行事曆' }).click();
  await box('選擇行事曆').getByRole('button', { name: '新增' }).click();
  await expect.element(page.getByRole('textbox', { name: '標題' })).toBeVisible();
  expect(path()).toBe('/calendar');
  expect(history.state.usr).toBeNull();
});

test('a failed read and a refused step say so, and leave the month where it is', async () => {
  const { site } = await openCalendar(AT_EVENTS, {
    prepare: ({ disturb }) =>
      disturb({ path: calendarEndpoints.events.path, answer: { status: 503 }, times: 1 }),
  });
  await expect.element(page.getByTestId('feed-error')).toHaveTextContent('行事曆讀取失敗。');
  const top = () => page.getByTestId('calendar-board').element().getBoundingClientRect().top;
  const before = top();
  await button('下個月').click();
  await expect.element(page.getByTestId('feed-error')).not.toBeInTheDocument();
  expect(top()).toBe(before);

  await site.disturb({ path: rowEndpoints.trash.path, answer: { status: 403 }, times: 1 });
  await undated('作者簽書會').click();
  await box('作者簽書會').getByRole('button', { name: '丟到垃圾桶' }).click();
  await expect.element(page.getByText('你沒有權限這麼做。')).toBeVisible();
  await expect.element(undated('作者簽書會')).toBeVisible();
});

test('offline the months can be turned, and nothing can be made', async () => {
  await openCalendar(AT_EVENTS);
  await expect.element(page.getByTestId('new-event')).toBeVisible();
  setOnline(false);
  await expect.element(page.getByTestId('offline-view-banner')).toHaveTextContent('目前離線，只能閱讀');
  await expect.element(page.getByTestId('corner-buttons')).not.toBeInTheDocument();
  await expect.element(button('篩選')).toBeDisabled();
  await button('下個月').click();
  setOnline(true);
  await expect.element(page.getByTestId('new-event')).toBeVisible();
  await expect.element(page.getByTestId('offline-view-banner')).not.toBeInTheDocument();
});
