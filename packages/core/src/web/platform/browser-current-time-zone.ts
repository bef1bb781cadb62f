/*
 * Reads the time zone from `Intl` at each call, without remembering it.
 */
import type { CurrentTimeZone } from '../../platform/platform-interfaces';

export function createBrowserCurrentTimeZone(
  resolve: () => string = () => new Intl.DateTimeFormat().resolvedOptions().timeZone,
): CurrentTimeZone {
  return { zone: () => resolve() };
}
