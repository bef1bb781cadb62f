import { authorizeChannelEndpoint } from '@velmora/core/web/collab/channel-authorization';
import { notificationEndpoints } from '@velmora/core/web/notification/notification-requests';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { setOnline } from '@velmora/test-kit/set-online';
import { expect, test } from 'vitest';
import { useWorkspaceServices } from '../services/workspace-services-context';

test('the notifications are loaded again when the connection is back, and stay unread until the site has marked them as read', async () => {
  const { screen, site } = await openApp({
    app: <main />,
    seed: ['notifications'],
    prepare: ({ disturb }) =>
      disturb({ path: notificationEndpoints.list.path, answer: { status: 503 }, times: 1 }),
  });
  await expect.element(screen.getByRole('button', { name: '通知' })).toBeVisible();
  setOnline(false);
  setOnline(true);
  await screen.getByRole('button', { name: '通知，2 則未讀' }).click();
  await expect.element(screen.getByText('陳柏翰提到了你')).toBeVisible();
  await expectAccessible();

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
  await expect.poll(() => site.live.channels()).toContain('private-App.User.User.lin');
  await site.settings.otherNames(['notification.created']);
  await site.tables.notifications.patch('n1', { read: true });
  await expect.element(screen.getByRole('button', { name: '通知，1 則未讀' })).toBeVisible();
});

test('the bell includes notifications that arrived while only the live connection was lost', async () => {
  const { screen, site } = await openApp({ app: <main />, seed: ['notifications'] });
  await expect.element(screen.getByRole('button', { name: '通知，2 則未讀' })).toBeVisible();
  await expect.poll(() => site.live.channels()).toContain('private-App.User.User.lin');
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
  await site.live.resume();
  connectivity.set(true);
  await expect.poll(() => site.live.channels(), { timeout: 10_000 }).toContain('private-App.User.User.lin');
});

test('the panel closes when the button of a toast opens something behind it', async () => {
  const App = () => {
    const { toast } = useWorkspaceServices()!;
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
