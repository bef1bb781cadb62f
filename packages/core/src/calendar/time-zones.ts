import { fromDate } from '@internationalized/date';
import type { PickerOption } from '../form/picker-option';

/** The option of 時區 that uses the device's time zone. */
export const FOLLOW_DEVICE_ZONE = 'device';

/** The main time zone of each region, for browsers that cannot list their time zones. */
export const FALLBACK_ZONES: readonly string[] = [
  'Africa/Cairo',
  'Africa/Johannesburg',
  'Africa/Lagos',
  'America/Anchorage',
  'America/Chicago',
  'America/Denver',
  'America/Los_Angeles',
  'America/Mexico_City',
  'America/New_York',
  'America/Sao_Paulo',
  'America/Toronto',
  'Asia/Bangkok',
  'Asia/Dubai',
  'Asia/Ho_Chi_Minh',
  'Asia/Hong_Kong',
  'Asia/Jakarta',
  'Asia/Kolkata',
  'Asia/Kuala_Lumpur',
  'Asia/Macau',
  'Asia/Manila',
  'Asia/Seoul',
  'Asia/Shanghai',
  'Asia/Singapore',
  'Asia/Taipei',
  'Asia/Tokyo',
  'Australia/Brisbane',
  'Australia/Melbourne',
  'Australia/Perth',
  'Australia/Sydney',
  'Europe/Amsterdam',
  'Europe/Berlin',
  'Europe/Istanbul',
  'Europe/London',
  'Europe/Madrid',
  'Europe/Moscow',
  'Europe/Paris',
  'Europe/Rome',
  'Pacific/Auckland',
  'Pacific/Honolulu',
  'UTC',
];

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

export function timeZoneChoices(
  deviceZone: string,
  picked: string | null = null,
  listed: readonly string[] = listedZones(),
): string[] {
  // The browser's list often lacks "UTC".
  const zones = new Set([...listed, deviceZone, ...(picked === null ? [] : [picked])]);
  return [...zones].toSorted((one, other) => one.localeCompare(other, 'zh-TW'));
}

export const timeZoneOptionsOf = (deviceZone: string, picked: string | null = null): PickerOption[] => [
  { value: FOLLOW_DEVICE_ZONE, label: `跟隨裝置（${deviceZone}）` },
  ...timeZoneChoices(deviceZone, picked).map((zone) => ({ value: zone, label: zone })),
];

/** The setting for the chosen option of 時區. */
export const pickedZoneOf = (choice: string): string | null =>
  choice === FOLLOW_DEVICE_ZONE ? null : choice;

const listedZones = () => Intl.supportedValuesOf?.('timeZone') ?? FALLBACK_ZONES;
