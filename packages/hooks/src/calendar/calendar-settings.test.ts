/*
 * Checks how the calendar settings are kept on the device and which time zones are offered. A map
 * plays the device's memory, and the settings are read back through the core functions instead of
 * the store, so an expected value has really been written. The store belongs to the identity of
 * the memory object, so a test that opens its own memory gets a store without earlier choices.
 */
import {
  CALENDAR_SETTINGS_KEYS,
  calendarSettingsOf,
  DEFAULT_CALENDAR_SETTINGS,
  keptCalendarSettings,
} from '@velmora/core/calendar/calendar-settings';
import { pickedZoneOf, timeZoneOptionsOf } from '@velmora/core/calendar/time-zones';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { expect, test } from 'vitest';
import { calendarSettingsStoreOf } from './calendar-settings-store';

function openMemory(entries: Record<string, string> = {}) {
  const kept = new Map(Object.entries(entries));
  const memory: LocalMemory = {
    read: (key) => kept.get(key) ?? null,
    write: (key, value) => void kept.set(key, value),
    keys: () => [...kept.keys()],
    forget: (key) => void kept.delete(key),
  };
  return { memory, settings: () => calendarSettingsOf(keptCalendarSettings(memory)) };
}

test('a setting with an invalid value counts as not set', () => {
  const { timeZone, weekStart, titleFormat } = CALENDAR_SETTINGS_KEYS;
  expect(openMemory().settings()).toEqual(DEFAULT_CALENDAR_SETTINGS);
  expect(
    openMemory({ [timeZone]: 'Mars/Olympus', [weekStart]: 'saturday', [titleFormat]: 'Words' }).settings(),
  ).toEqual(DEFAULT_CALENDAR_SETTINGS);
  // An unusable value does not spoil the valid one beside it: the week start is kept while the
  // time zone falls back.
  expect(openMemory({ [timeZone]: '', [weekStart]: 'sunday' }).settings()).toEqual({
    ...DEFAULT_CALENDAR_SETTINGS,
    weekStart: 'sunday',
  });
});

test('a change affects only the settings that it contains, and is reported to everybody who uses the same memory', () => {
  const { memory, settings } = openMemory();
  let notifications = 0;
  calendarSettingsStoreOf(memory).subscribe(() => notifications++);
  const { change } = calendarSettingsStoreOf(memory).getState();

  change({ timeZone: 'America/New_York', titleFormat: 'words' });
  change({ weekStart: 'sunday' });
  expect(settings()).toEqual({ timeZone: 'America/New_York', weekStart: 'sunday', titleFormat: 'words' });
  change({ timeZone: null });
  expect(memory.keys()).not.toContain(CALENDAR_SETTINGS_KEYS.timeZone);
  // Choosing null has removed the key, and the week start of the second call is untouched. Each of
  // the three calls sets the state once, so there are three notifications.
  expect([settings().timeZone, settings().weekStart, notifications]).toEqual([null, 'sunday', 3]);

  // The write is replaced on the same object, because another object would get another store.
  // 'monday' stays in `unstored`, and the next change writes it together with the title format.
  const { write } = memory;
  memory.write = () => {
    throw new DOMException('full', 'QuotaExceededError');
  };
  change({ weekStart: 'monday' });
  memory.write = write;
  change({ titleFormat: 'short-year-slash-month' });
  expect(settings()).toEqual({ timeZone: null, weekStart: 'monday', titleFormat: 'short-year-slash-month' });
});

test('offers the time zones that the computer knows, and always those in use', () => {
  const options = timeZoneOptionsOf('Asia/Taipei', 'Etc/GMT+12');
  expect(options[0]?.label).toBe('跟隨裝置（Asia/Taipei）');
  expect(options.map(({ value }) => value)).toEqual(
    expect.arrayContaining(['America/New_York', 'Etc/GMT+12']),
  );
  // 'device' becomes null, the same value that removes the stored key above.
  expect([pickedZoneOf('device'), pickedZoneOf('UTC')]).toEqual([null, 'UTC']);
});
