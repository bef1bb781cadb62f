import { LongNumber } from '../json/long-number';

/** Whether a value of unknown shape has fields to read. True for an array too, but not for a `LongNumber`. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !(value instanceof LongNumber);
}
