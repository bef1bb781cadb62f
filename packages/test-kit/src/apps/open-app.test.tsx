/*
 * Exercises the helpers that open an app, a hook or a device by letting each one work against a
 * practice site. Rows are written into the site's tables and expected back on the drawn page, so
 * the path under test runs through the socket and the sync. The last two tests are meant to fail,
 * which proves that the checks built into the helpers do notice a fault.
 */
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useClipboard } from '@velmora/hooks/platform/platform-context';
import { useEffect, useState } from 'react';
import { expect, test } from 'vitest';
import { expectAccessible } from '../expect-accessible';
import { setOnline } from '../set-online';
import { openDevice } from '../site/open-device';
import { openApp } from './open-app';
import { openHook } from './open-hook';

function PageTitles() {
  const page = usePageServices();
  const [titles, setTitles] = useState('');
  useEffect(() => {
    // Made before the asynchronous start, so that the cleanup has a signal to abort even when the
    // watch has not begun yet.
    const stop = new AbortController();
    void page.chatBackground.start().then(async () => {
      const database = await (await page.workspaceStore()).openLocal();
      const onResult = ({ array }: { array: unknown[] }) => setTitles(JSON.stringify(array));
      database.watch('SELECT title FROM document_pages', [], { onResult }, { signal: stop.signal });
    });
    return () => stop.abort();
  }, [page]);
  return <main>{titles}</main>;
}

test('an app sees the rows of the site arrive, and catches up after being offline', async () => {
  const { screen, site, store } = await openApp({ app: PageTitles });
  await site.tables.document_pages.put({ id: 'd1', root_id: 'd1', title: '估價', owner_id: 'lin' });
  await expect.element(screen.getByRole('main')).toHaveTextContent('估價');
  await expectAccessible();

  setOnline(false);
  // A patch made before the sync has noticed the loss could still arrive over the open connection,
  // and the test would then show no catching up.
  await expect.poll(() => store.powerSync()?.connected).toBe(false);
  await site.tables.document_pages.patch('d1', { title: '離線時改的' });
  setOnline(true);
  await expect.element(screen.getByRole('main')).toHaveTextContent('離線時改的');
});

test('the shell receives a new notification over the real socket', async () => {
  const { screen, site } = await openApp({ app: <main>內容</main>, seed: ['notifications'] });
  await expect.poll(() => site.live.channels()).toContain('private-App.User.User.lin');
  const unread = await site.tables.notifications.where({ personId: 'lin', read: false });
  // A copy of a seeded unread row under a new id, so the count rises by exactly one: 2 unread rows
  // would become 3 on the button.
  await site.tables.notifications.put({ ...unread[0]!, id: 'another' });
  await expect
    .element(screen.getByRole('button', { name: `通知，${unread.length + 1} 則未讀` }))
    .toBeVisible();
});

test('a hook runs inside the shell and gets the parts of the platform that the test replaced', async () => {
  const copied: string[] = [];
  const clipboard = { writeText: async (text: string) => copied.push(text) > 0 };
  const { result } = await openHook(useClipboard, { platform: { clipboard } });
  await result.current.writeText('早安');
  expect(copied).toEqual(['早安']);
});

test('a test can call a function that the site has returned to it, such as the one that ends a disturbance', async () => {
  const { site, http, connect } = await openDevice();
  await connect();
  const stop = await site.disturb({ path: '/api/client-config', answer: { status: 503 } });
  await expect(http.json('/api/client-config')).rejects.toMatchObject({ status: 503 });
  await stop();
  await http.json('/api/client-config');
  expect((await site.asked()).at(-1)).toMatchObject({ path: '/api/client-config', status: 200 });
});

// The `catch` swallows the rejected request, so the failure has to come from the check for unknown
// requests.
test.fails('a request that the site does not know fails the test', { retry: 0 }, async () => {
  const { http } = await openDevice();
  await http.json('/no/such/route').catch(() => {});
});

// `console.error` throws nothing, so the failure has to come from the watcher that `openApp`
// starts.
test.fails('a console error fails the test', { retry: 0 }, async () => {
  await openApp({ app: <main /> });
  console.error('unexpected');
});
