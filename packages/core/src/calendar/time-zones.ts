import { fromDate } from '@internationalized/date';
import type { PickerOption } from '../form/picker-option';

/** The option of 時區 that uses the device's time zone. */
export const FOLLOW_DEVICE_ZONE = 'device';

/** Whether this browser knows the zone. The setting may come from a newer one. */
export function isKnownZone(zone: string): boolean {
  try {
    fromDate(new Date(), zone);
    return true;
  } catch {
    return false;
  }
}

export const calendarZoneOf = (picked: string | null, deviceZone: string): string => picked ?? deviceZone;

export function timeZoneChoices(deviceZone: string, picked: string | null = null): string[] {
  // The browser's list often lacks "UTC".
  const zones = new Set([
    ...Intl.supportedValuesOf('timeZone'),
    deviceZone,
    ...(picked === null ? [] : [picked]),
  ]);
  return [...zones].toSorted((one, other) => one.localeCompare(other, 'zh-TW'));
}

export const timeZoneOptionsOf = (deviceZone: string, picked: string | null = null): PickerOption[] => [
  { value: FOLLOW_DEVICE_ZONE, label: `跟隨裝置（${deviceZone}）` },
  ...timeZoneChoices(deviceZone, picked).map((zone) => ({ value: zone, label: zone })),
];

/** The setting for the chosen option of 時區. */
export const pickedZoneOf = (choice: string): string | null =>
  choice === FOLLOW_DEVICE_ZONE ? null : choice;
