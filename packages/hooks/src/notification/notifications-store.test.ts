import { createHttpClient } from '@velmora/core/http/http-client';
import {
  createNotificationRequests,
  type NotificationList,
  type NotificationRequests,
} from '@velmora/core/web/notification/notification-requests';
import { expect, test, vi } from 'vitest';
import { startPracticeSite } from '../../../../practice-site/src/practice-site';
import { createNotificationsStore } from './notifications-store';

test('reads and read marks update the list, and a refusal shows its reason and keeps the list', async () => {
  const site = await startPracticeSite({ seeds: ['notifications'] });
  try {
    const token = site.tokens.signIn('lin').access_token;
    const http = createHttpClient({
      baseUrl: site.address,
      tokens: { token: () => token, ensure: async () => token },
      fetch,
    });
    const store = createNotificationsStore(createNotificationRequests(http));
    const read = () => store.getState().rows.map((row) => row.read);

    await store.getState().load();
    expect(store.getState()).toMatchObject({ unread: 2, why: '' });
    expect(read()).toEqual([false, false, true]);

    const asked = site.asked.length;
    await store.getState().markRead('n2');
    await store.getState().markRead('unknown');
    expect(site.asked).toHaveLength(asked);

    await store.getState().markRead('n1');
    expect(store.getState().unread).toBe(1);
    expect(read()).toEqual([true, false, true]);

    const end = site.disturb({ method: 'PATCH', answer: { status: 500, body: {} } });
    await store.getState().markAllRead();
    expect(store.getState()).toMatchObject({ unread: 1, why: '沒辦法全部標記已讀。' });
    end();
    site.disturb({ method: 'PATCH', loseResponse: true, times: 2 });
    await store.getState().markAllRead();
    await expect.poll(() => store.getState()).toMatchObject({ unread: 0, why: '' });
    expect(read()).toEqual([true, true, true]);

    site.disturb({ answer: { status: 403, body: { message: '這個專案已經封存。' } }, times: 1 });
    await store.getState().load();
    expect(store.getState()).toMatchObject({ why: '這個專案已經封存。' });
    expect(read()).toHaveLength(3);
  } finally {
    await site.close();
  }
});

test('only the newest read counts, and none that began before a reset', async () => {
  const answers: ((list: NotificationList) => void)[] = [];
  const requests: NotificationRequests = {
    fetchNotifications: () => new Promise((resolve) => answers.push(resolve)),
    markNotificationRead: vi.fn(),
    markAllNotificationsRead: vi.fn(),
  };
  const store = createNotificationsStore(requests);
  const older = store.getState().load();
  const newer = store.getState().load();
  answers[1]!({ data: [], unread: 2 });
  answers[0]!({ data: [], unread: 1 });
  await Promise.all([older, newer]);
  expect(store.getState().unread).toBe(2);

  const late = store.getState().load();
  store.getState().reset();
  answers[2]!({ data: [], unread: 3 });
  await late;
  expect(store.getState().unread).toBe(0);
});

test('a list from before a mark does not revert it, and a notification that arrived after it stays unread', async () => {
  const answers: ((list: NotificationList) => void)[] = [];
  const row = { id: 'n1', read: false } as NotificationList['data'][number];
  let marked = Promise.resolve(0);
  const store = createNotificationsStore({
    fetchNotifications: () => new Promise((resolve) => answers.push(resolve)),
    markNotificationRead: async () => 0,
    markAllNotificationsRead: () => marked,
  });
  const first = store.getState().load();
  answers[0]!({ data: [row], unread: 1 });
  await first;

  const older = store.getState().load();
  await store.getState().markAllRead();
  answers[1]!({ data: [row], unread: 1 });
  await older;
  expect(store.getState()).toMatchObject({ unread: 0, rows: [{ read: true }] });
  expect(answers).toHaveLength(3);

  let endMark = (_unread: number) => {};
  marked = new Promise((resolve) => (endMark = resolve));
  const marking = store.getState().markAllRead();
  answers[2]!({ data: [{ ...row, id: 'n2' }], unread: 1 });
  await expect.poll(() => store.getState().unread).toBe(1);
  endMark(0);
  await marking;
  answers[3]!({ data: [{ ...row, id: 'n2' }], unread: 1 });
  await expect.poll(() => store.getState()).toMatchObject({ unread: 1, rows: [{ id: 'n2', read: false }] });
});

test('the number is right after two notifications were marked at once, even if the later response comes first', async () => {
  const rows = ['n1', 'n2'].map((id) => ({ id, read: false }) as NotificationList['data'][number]);
  const marks: ((unread: number) => void)[] = [];
  let list = { data: rows, unread: 2 };
  const store = createNotificationsStore({
    fetchNotifications: async () => list,
    markNotificationRead: () => new Promise((resolve) => marks.push(resolve)),
    markAllNotificationsRead: vi.fn(),
  });
  await store.getState().load();
  const both = rows.map(({ id }) => store.getState().markRead(id));
  list = { data: rows.map((row) => ({ ...row, read: true })), unread: 0 };
  marks[1]!(0);
  await both[1];
  marks[0]!(1);
  await both[0];
  await expect.poll(() => store.getState().unread).toBe(0);
});
