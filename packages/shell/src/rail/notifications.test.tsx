/*
 * Runs the bell and the panel inside the whole program, against a test site whose requests can be
 * failed or held back and whose live connection can be cut. The first tests cover how the unread
 * number stays current through reloads, live events and reconnects. The later ones open the
 * program with chosen destinations and follow clicks, errors and keys through the router and the
 * records of the site.
 */
import { authorizeChannelEndpoint } from '@velmora/core/web/collab/channel-authorization';
import {
  notificationEndpoints,
  type NotificationDestination,
} from '@velmora/core/web/notification/notification-requests';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { setOnline } from '@velmora/test-kit/set-online';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { useWorkspaceServices } from '../services/workspace-services-context';

test('the notifications are loaded again when the connection is back, and stay unread until the site has marked them as read', async () => {
  const { screen, site } = await openApp({
    app: <main />,
    seed: ['notifications'],
    // Only the first request for the list fails, so the bell has no count until something loads
    // the list again.
    prepare: ({ disturb }) =>
      disturb({ path: notificationEndpoints.list.path, answer: { status: 503 }, times: 1 }),
  });
  await expect.element(screen.getByRole('button', { name: '通知' })).toBeVisible();
  // Nothing else asks for the list here before the count is expected, so the count in the next
  // step comes from the return of the connection.
  setOnline(false);
  setOnline(true);
  await screen.getByRole('button', { name: '通知，2 則未讀' }).click();
  await expect.element(screen.getByText('陳柏翰提到了你')).toBeVisible();
  await expectAccessible();

  // While the request is held, the site has received it but not answered. The button must stay
  // until the answer, because the rows are still unread.
  const held = await site.hold(notificationEndpoints.markAllRead);
  const markAll = screen.getByRole('button', { name: '全部標為已讀' });
  await markAll.click();
  await held.arrived();
  await expect.element(markAll).toBeVisible();

  await held.release();
  await expect.element(markAll).not.toBeInTheDocument();
  expect(await site.tables.notifications.where({ personId: 'lin', read: false })).toEqual([]);
});

test('the bell shows a new notification at once, however the site names the event', async () => {
  const { screen, site } = await openApp({ app: <main />, seed: ['notifications'] });
  await expect.element(screen.getByRole('button', { name: '通知，2 則未讀' })).toBeVisible();
  // Waits until the channel is joined, since an event sent earlier would have no listener.
  await expect.poll(() => site.live.channels()).toContain('private-App.User.User.lin');
  await site.settings.otherNames(['notification.created']);
  // Changing the row from outside the page makes the count fall from 2 to 1 without a click or an
  // opening.
  await site.tables.notifications.patch('n1', { read: true });
  await expect.element(screen.getByRole('button', { name: '通知，1 則未讀' })).toBeVisible();
});

test('the bell includes notifications that arrived while only the live connection was lost', async () => {
  const { screen, site } = await openApp({ app: <main />, seed: ['notifications'] });
  await expect.element(screen.getByRole('button', { name: '通知，2 則未讀' })).toBeVisible();
  await expect.poll(() => site.live.channels()).toContain('private-App.User.User.lin');
  // With the authorization held, the private channel cannot be joined again. The change below
  // therefore falls into the gap, and the bell can only learn of it by loading after the
  // connection is back.
  const joins = await site.hold(authorizeChannelEndpoint, { times: 2 });
  await site.live.cut();
  await joins.arrived();
  await site.tables.notifications.patch('n1', { read: true });
  await joins.release();
  await expect.element(screen.getByRole('button', { name: '通知，1 則未讀' })).toBeVisible();
});

test('after a gap, the live connection is back as soon as the site is', async () => {
  const connectivity = createHandConnectivity();
  const { site } = await openApp({ app: <main />, services: { connectivity } });
  await expect.poll(() => site.live.channels()).toContain('private-App.User.User.lin');
  await site.live.pause();
  connectivity.set(false);
  // After the second refusal, the client waits for 15 seconds.
  await expect.poll(() => site.live.refusals()).toBe(2);
  // The site accepts connections again before the client is told that it is online, so the first
  // new attempt can succeed.
  await site.live.resume();
  connectivity.set(true);
  // The limit of 10 seconds is shorter than the wait of 15, so a client that sat out its wait
  // would fail here.
  await expect.poll(() => site.live.channels(), { timeout: 10_000 }).toContain('private-App.User.User.lin');
});

test('the panel closes when the button of a toast opens something behind it', async () => {
  const App = () => {
    const { toast } = useWorkspaceServices()!;
    // The action does nothing itself, so the panel has to close because of the press on the
    // button. The toast is persistent so that it is still there after the panel was opened.
    const show = () => toast.show({ title: '讀好了', persistent: true, action: { label: '開啟', run() {} } });
    return (
      <main>
        <button onClick={show}>提示</button>
      </main>
    );
  };
  const { screen } = await openApp({ app: <App />, seed: ['notifications'] });
  await screen.getByRole('button', { name: '提示' }).click();
  await screen.getByRole('button', { name: '通知，2 則未讀' }).click();
  const panel = screen.getByRole('dialog', { name: '通知' });
  await expect.element(panel).toBeVisible();
  await screen.getByRole('button', { name: '開啟', exact: true }).click();
  await expect.element(panel).not.toBeInTheDocument();
});

/** Opens the program with an unread notification for each destination. */
async function openWith(destinations: (NotificationDestination | null)[]) {
  // Ids and titles count from 1, so the first destination belongs to "通知 1".
  const notifications = destinations.map((go, at) => ({
    ...{ id: `${at + 1}`, personId: 'lin', read: false, icon: 'bell', body: '內文', createdAt: null, go },
    title: `通知 ${at + 1}`,
  }));
  const main = () => <main />;
  // Both apps are empty pages, which is enough for the router to have somewhere to go.
  const opened = await openApp({ app: main, apps: { board: main, calendar: main }, data: { notifications } });
  const { screen, router } = opened;
  const panel = screen.getByRole('dialog', { name: '通知' });
  return {
    ...opened,
    bell: screen.getByRole('button', { name: /^通知(，|$)/ }),
    panel,
    // Without the exact match, "通知 1" would also find "通知 10", "通知 11" and "通知 12".
    row: (id: number) => panel.getByText(`通知 ${id}`, { exact: true }),
    // Includes the query, because the address of an import differs from the plain settings by its
    // tab.
    address: () => router.state.location.pathname + router.state.location.search,
  };
}

test('a notification that was clicked becomes read, reduces the count and opens its address', async () => {
  // Four destinations to click and eight rows without one make 12 unread notifications.
  const { site, bell, panel, row, address, openedOutside } = await openWith([
    { app: 'board', view_id: '7' },
    { app: 'link', path: '/board', url: 'https://shop.example/a' },
    { app: 'link', path: '/calendar' },
    { app: 'something-new' },
    ...Array<null>(8).fill(null),
  ]);
  await expect.element(bell).toHaveAccessibleName('通知，12 則未讀');
  await expect.element(bell).toHaveTextContent('9+');
  const opened: string[] = [];
  for (const id of [1, 2, 3, 4]) {
    await bell.click();
    await row(id).dblClick();
    await expect.element(panel).not.toBeInTheDocument();
    // The count goes 11, 10, 9, 8. A double click that marked twice or a lost answer would break
    // the sequence.
    await expect.element(bell).toHaveAccessibleName(`通知，${12 - id} 則未讀`);
    opened.push(address());
  }
  const imported = '/board/setting/7?tab=transfer';
  // The second entry repeats the first, because an outside address leaves the router where it is.
  // The fourth repeats the third, because an unknown kind leads nowhere.
  expect(opened).toEqual([imported, imported, '/calendar', '/calendar']);
  expect(openedOutside).toEqual(['https://shop.example/a']);
  expect(await site.askedFor(notificationEndpoints.markRead)).toHaveLength(4);
});

test('a notification opens at once, even if it cannot be marked as read', async () => {
  const { site, bell, row, address } = await openWith([{ app: 'link', path: '/board' }]);
  // The answer is released only after the address was checked, so the navigation cannot have
  // waited for it.
  const held = await site.hold(notificationEndpoints.markRead);
  await bell.click();
  await row(1).click();
  await expect.poll(address).toBe('/board');
  await held.release();
});

test('each opening reloads the list, and an error is shown until a reload succeeds', async () => {
  const { site, screen, bell, panel, row } = await openWith([null]);
  // Fails one request to mark all as read. Loading the list still works, which lets the second
  // opening recover.
  await site.disturb({ path: notificationEndpoints.markAllRead.path, answer: { status: 500 }, times: 1 });
  await bell.click();
  await panel.getByRole('button', { name: '全部標為已讀' }).click();
  await expect.element(panel.getByRole('alert')).toHaveTextContent('沒辦法全部標記已讀。');
  await expect.element(row(1)).not.toBeInTheDocument();

  await panel.getByRole('button', { name: '關閉' }).click();
  // Opening again loads the list, and its success replaces the error with the rows.
  await bell.click();
  await expect.element(row(1)).toBeVisible();
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});

test('an Escape of an input method does not close the panel, and the page can be scrolled again after it was closed', async () => {
  const { bell, panel } = await openWith([]);
  await bell.click();
  await expect.element(panel.getByText('還沒有通知。')).toBeVisible();
  await expect.element(panel.getByRole('button', { name: '全部標為已讀' })).not.toBeInTheDocument();
  expect(document.documentElement.style.overflow).toBe('hidden');
  // An Escape during composition belongs to the input method, so the panel has to ignore it.
  document.body.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Escape', isComposing: true, bubbles: true }),
  );
  await userEvent.keyboard('a');
  expect(document.documentElement.style.overflow).toBe('hidden');
  await userEvent.keyboard('{Escape}');
  await expect.element(panel).not.toBeInTheDocument();
  // An empty value means that the lock was released and left no style behind on the page.
  expect(document.documentElement.style.overflow).toBe('');
});

test('the first Tab moves the focus into the panel, where it stays', async () => {
  const { bell, panel } = await openWith([null]);
  await bell.click();
  await expect.element(panel.getByRole('button', { name: '通知 1' })).toBeVisible();
  // Opening leaves the focus on the bell. Only the Tab that follows moves it into the panel.
  await expect.element(bell).toHaveFocus();
  await userEvent.tab();
  await expect.element(panel.getByRole('button', { name: '全部標為已讀' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // The focused button disappears once the site has answered, and the panel itself takes over the
  // focus.
  await expect.element(panel).toHaveFocus();
  await userEvent.tab({ shift: true });
  await expect.element(panel.getByRole('button', { name: '通知 1' })).toHaveFocus();
  await userEvent.tab();
  await expect.element(panel.getByRole('button', { name: '關閉' })).toHaveFocus();
});
