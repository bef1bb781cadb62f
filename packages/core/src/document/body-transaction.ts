import { isRecord } from '../value/is-record';

/**
 * Marks the transaction that fills a new row's body with its default text. It does not count as an edit by the person.
 */
export const BODY_SEED_META = 'rowBodySeed';

/**
 * The key with which the Yjs binding marks its transactions. It is written out here, because importing it would load
 * Yjs.
 */
export const SHARED_BODY_META = 'y-sync$';
/** The key under which the editor's state holds the undo history of a shared body. */
const SHARED_UNDO_KEY = 'y-undo$';

/** Whether a value is a transaction of the editor. Checked without loading the editor. */
export function isTransaction(value: unknown): value is { getMeta(key: string): unknown } {
  return isRecord(value) && typeof value.getMeta === 'function';
}

export const isBodySeed = (value: unknown) => isTransaction(value) && value.getMeta(BODY_SEED_META) === true;

/**
 * While a body is shared live, an undo of the person arrives through the Yjs binding, like the change of a colleague.
 */
export function isUndoOrRedo(value: unknown): boolean {
  const meta = isTransaction(value) && value.getMeta(SHARED_BODY_META);
  return isRecord(meta) && meta.isUndoRedoOperation === true;
}

/** Whether the person is redoing a change just now. `state` is the editor's. */
export function isRedoing(state: object): boolean {
  const { undoManager } = ((state as Record<string, unknown>)[SHARED_UNDO_KEY] ?? {}) as {
    undoManager?: { redoing: boolean };
  };
  return undoManager?.redoing === true;
}
