import { isRecord } from '../value/is-record';

/** Marks the change that fills a new row's body with its default. It is no edit of the person's. */
export const BODY_SEED_META = 'rowBodySeed';

/** The name under which the Yjs binding marks its transactions. Its key is not imported: that would load Yjs. */
export const SHARED_BODY_META = 'y-sync$';

/** Tells an editor's transaction from any other payload without loading the editor. */
export function isTransaction(value: unknown): value is { getMeta(key: string): unknown } {
  return isRecord(value) && typeof value.getMeta === 'function';
}

export const isBodySeed = (value: unknown) => isTransaction(value) && value.getMeta(BODY_SEED_META) === true;

/** In a live body the person's undo comes through the Yjs binding, just as a colleague's change does. */
export function isUndoOrRedo(value: unknown): boolean {
  const meta = isTransaction(value) && value.getMeta(SHARED_BODY_META);
  return isRecord(meta) && meta.isUndoRedoOperation === true;
}
