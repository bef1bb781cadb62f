/*
 * Tests which folders the page reports to the main process and which it forgets, using a device, a
 * site table and a fake bridge. The shared start function seeds the table, attaches the companion
 * before the device connects, and waits for the first full read. Each test then changes rows or
 * window state, waits for an expected row count, and compares the recorded bridge calls.
 */
import { createFakeDesktopBridge } from '@velmora/test-kit/fake-desktop-bridge';
import { openDevice } from '@velmora/test-kit/site/open-device';
import { expect, onTestFinished, test } from 'vitest';
import { pageEnvironmentRows } from './environment-rows';
import { createGoneEnvironments } from './gone-environments';

const row = (id: string, path: string, more = {}) => ({
  id,
  user_id: 'lin',
  kind: 'local',
  computer_id: 'here',
  path,
  ...more,
});

/** A device with an empty database, as after a sign-in. */
async function start() {
  // These five rows make three places on this computer: two rows share /shop, the Debian one
  // differs by its distribution, and the last belongs to another computer.
  const work_folders = [
    row('shop', '/shop'),
    row('shop-again', '/shop'),
    row('wsl', '/shop', { wsl_distribution: 'Debian' }),
    row('notes', '/notes'),
    row('elsewhere', '/other', { computer_id: 'there' }),
  ];
  const device = await openDevice({ data: { work_folders } });
  const bridge = createFakeDesktopBridge();
  const rows = pageEnvironmentRows(async () => device.localChatStore);
  const page = { isPaused: false, reads: [] as number[] };
  const companion = createGoneEnvironments({
    thisComputer: { id: async () => 'here' },
    programWindows: bridge.desktop.programWindows,
    folderForgetting: bridge.desktop.folderForgetting,
    rows: {
      ...rows,
      watchRows: (listener) =>
        rows.watchRows((read) => {
          // The companion's listener runs first, so when a test sees a count, the bridge calls for
          // that read were already made.
          listener(read);
          page.reads.push(read.length);
        }),
    },
    isPaused: () => page.isPaused,
  });
  onTestFinished(companion(device));
  await device.localChatStore.openLocal();
  await device.connect();
  const untilRead = (count: number) => expect.poll(() => page.reads.at(-1)).toBe(count);
  await untilRead(5);
  return { environments: device.site.tables.work_folders, bridge, page, untilRead };
}

test("reports this computer's folders when the first sync has loaded them, and only once", async () => {
  const { bridge, page, untilRead } = await start();
  // Without this, the 5 left from the start would satisfy the wait below at once.
  page.reads = [];
  bridge.tell('programWindows', 'onLastUsedChange', false);
  bridge.tell('programWindows', 'onLastUsedChange', true);
  await untilRead(5);

  const held = [{ path: '/shop' }, { path: '/shop', wslDistribution: 'Debian' }, { path: '/notes' }];
  expect(bridge.calls('folderForgetting', 'keepHeld')).toEqual([[expect.arrayContaining(held), 'lin']]);
  expect(bridge.calls('folderForgetting', 'keepHeld')[0]![0]).toHaveLength(3);
});

test('forgets a folder when its last Environment leaves this computer, but not during a sign-out', async () => {
  const { environments, bridge, page, untilRead } = await start();
  // Neither removal forgets a folder: shop-again still holds /shop, and elsewhere was never a
  // place of this computer.
  await environments.remove('shop');
  await environments.remove('elsewhere');
  await untilRead(3);
  // The row still exists and is still counted, but its place no longer belongs to this computer.
  await environments.patch('notes', { computer_id: 'there' });
  await environments.remove('shop-again');
  await untilRead(2);
  page.isPaused = true;
  await environments.remove('wsl');
  await untilRead(1);

  const forgotten = bridge.calls('folderForgetting', 'forget');
  expect(forgotten.sort(([a], [b]) => a.path.localeCompare(b.path))).toEqual([
    [{ path: '/notes' }, 'lin'],
    [{ path: '/shop' }, 'lin'],
  ]);
});
