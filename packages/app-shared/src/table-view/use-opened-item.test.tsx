/*
 * Runs the hook with a listed value and a key held in state, so that each step can change either
 * one and read what the dialog would show.
 */
import { openHook } from '@velmora/test-kit/apps/open-hook';
import { setOnline } from '@velmora/test-kit/set-online';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { useOpenedItem } from './use-opened-item';

test('a settings dialog keeps its view while the page lists the copies on the device, and if somebody deletes it', async () => {
  const { result } = await openHook(() => {
    const [{ listed, key }, list] = useState<{ listed: string | null; key: string }>({
      listed: '網站的',
      key: '7',
    });
    return { listed, shown: useOpenedItem(listed, key), list };
  });
  const listing = async (listed: string | null, key = '7') => {
    result.current.list({ listed, key });
    await expect.poll(() => result.current.listed).toBe(listed);
    return result.current.shown;
  };

  setOnline(false);
  expect(await listing('裝置的')).toBe('網站的');
  expect(await listing(null)).toBe('網站的');
  // Another key means another item, so nothing is held back, even offline.
  expect(await listing('另一個', '8')).toBe('另一個');
  setOnline(true);
  expect(await listing('改過的', '8')).toBe('改過的');
  // Online, a missing item counts as deleted, and the last value stays.
  expect(await listing(null, '8')).toBe('改過的');
});
