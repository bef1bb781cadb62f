/*
 * Passes null, a refusal, and folders without and with a distribution through a fake bridge and
 * checks each result.
 */
import { createFakeDesktopBridge } from '@velmora/test-kit/fake-desktop-bridge';
import { expect, test } from 'vitest';
import { desktopFolderPicking } from './desktop-folder-picking';

const shop = { path: '/shop', name: 'shop' };
const computerKey = 'quiet-computer';

test.each([
  [null, null],
  [{ refusal: '不在這裡' }, { refusal: '不在這裡' }],
  [
    { ...shop, wslDistribution: undefined },
    { ...shop, computerKey },
  ],
  [
    { ...shop, wslDistribution: 'Debian' },
    { ...shop, computerKey, wslDistribution: 'Debian' },
  ],
])('turns the answer %o of the main process into %o', async (picked, answer) => {
  const { desktop } = createFakeDesktopBridge('windows', { folderPicking: { pick: async () => picked } });
  // The strict comparison also fails on a key that holds undefined, so the third case proves that
  // wslDistribution is left out.
  expect(await desktopFolderPicking(desktop).pick()).toStrictEqual(answer);
});
