/*
 * Tests the calendar tab together with the storage of the browser. It starts from two saved values
 * that cannot be used, then picks new ones, goes back to the zone of the device, and at last makes
 * storage fail.
 */
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import SettingsApp from '../settings-app';

/**
 * Reads the raw entries, the zone first. An entry that does not exist gives `null`.
 */
const kept = () => [localStorage.getItem('calendar:timeZone'), localStorage.getItem('calendar:weekStart')];

test('a time zone and a first weekday are saved at once, and choosing the zone of the device removes the saved one', async () => {
  const { screen } = await openApp({
    app: SettingsApp,
    at: '/settings/calendar',
    platform: { currentTimeZone: { zone: () => 'Asia/Taipei' } },
    memory: { 'calendar:timeZone': 'Atlantis/Poseidonia', 'calendar:weekStart': 'friday' },
  });
  const zone = screen.getByRole('combobox', { name: '時區' });
  await expect.element(zone).toHaveValue('跟隨裝置（Asia/Taipei）');
  await expect.element(screen.getByRole('radio', { name: '星期一' })).toBeChecked();
  // The tab falls back to the device zone and to Monday, but merely showing it does not overwrite
  // the saved values.
  expect(kept()).toEqual(['Atlantis/Poseidonia', 'friday']);
  await expectAccessible();

  await zone.click();
  await userEvent.keyboard('tokyo{Enter}');
  await expect.element(zone).toHaveValue('Asia/Tokyo');
  await screen.getByRole('radio', { name: '星期日' }).click();
  expect(kept()).toEqual(['Asia/Tokyo', 'sunday']);

  await zone.click();
  // Home goes to the first option, which follows the device. Picking it removes the entry instead
  // of saving `Asia/Taipei`.
  await userEvent.keyboard('{Home}{Enter}');
  await expect.element(zone).toHaveValue('跟隨裝置（Asia/Taipei）');
  expect(kept()).toEqual([null, 'sunday']);

  // On a full device, a choice still applies.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  // The spy sits on the shared prototype, so it must go even if this test fails.
  onTestFinished(() => full.mockRestore());
  const monday = screen.getByRole('radio', { name: '星期一' });
  await monday.click();
  await expect.element(monday).toBeChecked();
});
