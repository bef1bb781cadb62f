/*
 * Mounts the real bell and panel around a real store, while the calls to the site and both ways of
 * opening an address are mocks. The bell opens the panel through state that the two share in a
 * small frame. The tests then check what was called, what the bell shows and where the focus goes.
 */
import { HttpError } from '@velmora/core/http/http-client';
import type { NotificationRow } from '@velmora/core/web/notification/notification-requests';
import { createNotificationsStore } from '@velmora/hooks/notification/notifications-store';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NotificationBell } from './notification-bell';
import { NotificationPanel } from './notification-panel';

const notice = (id: string, more: Partial<NotificationRow> = {}): NotificationRow => ({
  id,
  read: false,
  icon: 'bell',
  title: `通知 ${id}`,
  body: '內文',
  created_at: null,
  go: null,
  ...more,
});

/**
 * The unread number defaults to the unread rows, but can be larger, as when the site counts more
 * than it lists. The mock for marking one row always answers with the initial number minus one.
 */
async function setUp(rows: NotificationRow[], unread = rows.filter(({ read }) => !read).length) {
  const site = {
    fetchNotifications: vi.fn(async () => ({ data: rows, unread })),
    markNotificationRead: vi.fn(async () => unread - 1),
    markAllNotificationsRead: vi.fn(async () => 0),
  };
  const notifications = createNotificationsStore(site);
  const navigate = vi.fn(async () => true);
  const openOutside = vi.fn(async () => true);
  function Frame() {
    const [isOpen, setIsOpen] = useState(false);
    return (
      <>
        <NotificationBell notifications={notifications} expanded onOpen={() => setIsOpen(true)} />
        <NotificationPanel
          open={isOpen}
          onClose={() => setIsOpen(false)}
          {...{ notifications, navigate, openOutside }}
        />
      </>
    );
  }
  await render(<Frame />);
  // Loads before any opening, so that the bell already has its count when a test begins.
  await notifications.getState().load();
  // Matches the name with a count, "通知，12 則未讀", and without one, "通知", but not a row such as "通知
  // 1", where a space follows.
  const bell = page.getByRole('button', { name: /^通知(，|$)/ });
  const panel = page.getByRole('dialog', { name: '通知' });
  return { site, navigate, openOutside, bell, panel, row: (id: string) => panel.getByText(`通知 ${id}`) };
}

test('a notification that was clicked becomes read, reduces the count and opens its address', async () => {
  const rows = [
    notice('1', { go: { app: 'board', view_id: '7' } }),
    notice('2', { go: { app: 'link', path: '/board', url: 'https://shop.example/a' } }),
    notice('3', { read: true, go: { app: 'link', path: '/calendar' } }),
    notice('4', { go: { app: 'something-new' } }),
  ];
  // Four rows, three of them unread, with a total of 12 from the site.
  const { site, navigate, openOutside, bell, panel, row } = await setUp(rows, 12);
  await expect.element(bell).toHaveAccessibleName('通知，12 則未讀');
  await expect.element(bell).toHaveTextContent('9+');
  await bell.click();
  await row('1').click();
  expect(navigate.mock.calls).toEqual([['/board/setting/7?tab=transfer']]);
  await expect.element(bell).toHaveAccessibleName('通知，11 則未讀');
  await expect.element(panel).not.toBeInTheDocument();

  // The second click of a double click must not count again, because the drawer is inert as soon
  // as it starts to close.
  for (const id of ['2', '3', '4']) {
    await bell.click();
    await row(id).dblClick();
    await expect.element(panel).not.toBeInTheDocument();
  }
  // Row 2 has both a path and an outside address, and the outside one wins.
  expect(openOutside.mock.calls).toEqual([['https://shop.example/a']]);
  // The first call belongs to row 1. Row 4 is of an unknown kind, so it closes the panel and leads
  // nowhere.
  expect(navigate.mock.calls.slice(1)).toEqual([['/calendar']]);
  // Row 3 was already read, so the site is not asked about it.
  expect(site.markNotificationRead.mock.calls).toEqual([['1'], ['2'], ['4']]);
});

test('a notification opens at once, even if it cannot be marked as read', async () => {
  const { site, navigate, bell, panel, row } = await setUp(
    ['board', 'calendar'].map((app) => notice(app, { go: { app: 'link', path: `/${app}` } })),
  );
  // This promise never settles, so a panel that waited for it would never navigate.
  site.markNotificationRead.mockReturnValue(new Promise(() => {}));
  for (const app of ['board', 'calendar']) {
    await bell.click();
    await row(app).click();
    await expect.element(panel).not.toBeInTheDocument();
  }
  expect(navigate.mock.calls).toEqual([['/board'], ['/calendar']]);
});

test('each opening reloads the list, and an error is shown until a reload succeeds', async () => {
  const { site, bell, panel } = await setUp([notice('1')]);
  site.markAllNotificationsRead.mockRejectedValueOnce(new HttpError(500, 'no'));
  await bell.click();
  await panel.getByRole('button', { name: '全部標為已讀' }).click();
  await expect.element(panel.getByRole('alert')).toHaveTextContent('沒辦法全部標記已讀。');
  // The error takes the place of the rows, even though they were loaded before.
  await expect.element(panel.getByText('通知 1')).not.toBeInTheDocument();

  await panel.getByRole('button', { name: '關閉' }).click();
  // The next opening gets this empty list, which clears the error. With nothing unread, the button
  // that marks all as read goes too.
  site.fetchNotifications.mockResolvedValue({ data: [], unread: 0 });
  await bell.click();
  await expect.element(panel.getByText('還沒有通知。')).toBeVisible();
  await expect.element(panel.getByRole('button', { name: '全部標為已讀' })).not.toBeInTheDocument();
  await expect.element(bell).toHaveAccessibleName('通知');
});

test('an Escape of an input method does not close the panel, and the page can be scrolled again after it was closed', async () => {
  const { bell, panel } = await setUp([]);
  await bell.click();
  await expect.element(panel).toBeVisible();
  expect(document.documentElement.style.overflow).toBe('hidden');
  // Sent by hand in order to set isComposing, which marks a key that belongs to the input method.
  document.body.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Escape', isComposing: true, bubbles: true }),
  );
  // Another key passes first, which gives a wrongly closed panel time to release the scroll lock
  // before the check.
  await userEvent.keyboard('a');
  expect(document.documentElement.style.overflow).toBe('hidden');
  await userEvent.keyboard('{Escape}');
  await expect.element(panel).not.toBeInTheDocument();
  expect(document.documentElement.style.overflow).toBe('');
});

test('the first Tab moves the focus into the panel, where it stays', async () => {
  const { bell, panel } = await setUp([notice('1')]);
  await bell.click();
  await expect.element(panel).toBeVisible();
  await expect.element(bell).toHaveFocus();
  await userEvent.tab();
  await expect.element(panel.getByRole('button', { name: '全部標為已讀' })).toHaveFocus();
  // Marking all as read removes the focused button, so the focus has to move to the panel itself
  // instead of being lost.
  await userEvent.keyboard('{Enter}');
  await expect.element(panel).toHaveFocus();
  // Going backwards from the panel wraps to its last control, the row. Tab then wraps to the first
  // one, which is now the close button.
  await userEvent.tab({ shift: true });
  await expect.element(panel.getByRole('button', { name: '通知 1' })).toHaveFocus();
  await userEvent.tab();
  await expect.element(panel.getByRole('button', { name: '關閉' })).toHaveFocus();
});
