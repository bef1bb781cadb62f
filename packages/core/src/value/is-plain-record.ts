import { isRecord } from './is-record';

/** Whether a value is an object with named fields. Unlike `isRecord`, it refuses a list. */
export function isPlainRecord(value: unknown): value is Record<string, unknown> {
  return isRecord(value) && !Array.isArray(value);
}
