import { isRecord } from '../is-record';

/** Marks the change that fills a new row's body with its default. It is no edit of the person's. */
export const BODY_SEED_META = 'rowBodySeed';

/** Tells an editor's transaction from any other payload without loading the editor. */
export function isTransaction(value: unknown): value is { getMeta(key: string): unknown } {
  return isRecord(value) && typeof value.getMeta === 'function';
}

export const isBodySeed = (value: unknown) => isTransaction(value) && value.getMeta(BODY_SEED_META) === true;
