import { createListeners, type Listeners } from '@velmora/core/async/listeners';
import { rowWith, type RowPatch, type RowPatches } from '@velmora/core/custom-data/row/row-patch';
import type { BoxRow, CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface UnsavedRowsState {
  /** By row id, what was changed on this page and is not known to be saved. */
  patches: RowPatches;
  /** The same without what is being typed in an open dialog. */
  outsideDialogs: RowPatches;
}

/**
 * The changes of rows that are being saved. There is one record for the page, and whatever shows a row lays these changes
 * over it. So the grid, the board, the calendar and the row's dialog show the same at any moment, also after the person
 * has left an app and come back.
 */
export interface UnsavedRows {
  store: StoreApi<UnsavedRowsState>;
  /** The row as the person should see it. Returns the same object as long as nothing has changed. */
  shown<Row extends BoxRow>(row: Row): Row;
  /**
   * Shows the change until `send` has ended. If the site refuses, the row thereby has its old values again. The requests
   * for a row are sent in order, and repeated until the site has responded, by `call`.
   */
  save<Answer extends CustomDataRow | void>(
    rowId: string,
    patch: RowPatch,
    send: () => Promise<Answer>,
  ): Promise<Answer>;
  /**
   * For a dialog that saves by itself what is typed in it. The returned function shows the newest state of that, or nothing
   * for an empty change. When the dialog closes, later saves of the row must wait for the promise of its last ones, so it
   * is passed to `closed`.
   */
  typeIn(rowId: string): (patch: RowPatch, isDialogOpen: boolean) => void;
  closed(rowId: string, sent: Promise<unknown>): void;
  /** Resolves when the closed dialogs of the row have sent everything. Undefined if there are none. */
  whenSent(rowId: string): Promise<unknown> | undefined;
  /** The returned function tells whether a change has ended since, so that a read that began before may be outdated. */
  watch(): () => boolean;
  /** Calls the listener with each row as it is after a save, and before its change is removed from the record. */
  onSaved: Listeners<[CustomDataRow]>['on'];
  /** Must be called with a row that was saved by a dialog which has already closed. */
  tellSaved(row: CustomDataRow): void;
}

interface Change {
  rowId: string;
  patch: RowPatch;
  isInDialog: boolean;
}

export function createUnsavedRows(): UnsavedRows {
  const store = createStore<UnsavedRowsState>(() => ({ patches: new Map(), outsideDialogs: new Map() }));
  const saved = createListeners<[CustomDataRow]>();
  const closedDialogs = new Map<string, Promise<unknown>>();
  /** In the order in which they were made. */
  let changes: readonly Change[] = [];

  let endedCount = 0;

  /** Replaces a change by its newest state, or removes it. */
  const put = (before: Change | null, next: Change | null) => {
    const rowId = (next ?? before)!.rowId;
    if (!next) endedCount++;
    if (!before) changes = [...changes, next!];
    else changes = changes.flatMap((each) => (each === before ? (next ?? []) : each));
    const ofRow = changes.filter((change) => change.rowId === rowId);
    store.setState(({ patches, outsideDialogs }) => ({
      patches: withRow(patches, rowId, ofRow),
      outsideDialogs: withRow(
        outsideDialogs,
        rowId,
        ofRow.filter(({ isInDialog }) => !isInDialog),
      ),
    }));
  };

  return {
    store,
    shown: (row) => rowWith(row, store.getState().patches.get(row.id ?? '')),
    async save(rowId, patch, send) {
      const change = { rowId, patch, isInDialog: false };
      put(null, change);
      try {
        const earlier = closedDialogs.get(rowId);
        const answer = await (earlier ? earlier.then(send) : send());
        if (answer) saved.tell(answer);
        return answer;
      } finally {
        put(change, null);
      }
    },
    typeIn(rowId) {
      let change: Change | null = null;
      return (patch, isInDialog) => {
        const next = Object.keys(patch).length > 0 ? { rowId, patch, isInDialog } : null;
        if (change ?? next) put(change, next);
        change = next;
      };
    },
    closed(rowId, sent) {
      const ended: Promise<unknown> = Promise.allSettled([closedDialogs.get(rowId), sent]).then(() => {
        if (closedDialogs.get(rowId) === ended) closedDialogs.delete(rowId);
      });
      closedDialogs.set(rowId, ended);
    },
    watch() {
      const before = endedCount;
      return () => endedCount !== before;
    },
    whenSent: (rowId) => closedDialogs.get(rowId),
    onSaved: saved.on,
    tellSaved: saved.tell,
  };
}

function withRow(patches: RowPatches, rowId: string, changes: readonly Change[]): RowPatches {
  if (changes.length === 0 && !patches.has(rowId)) return patches;
  const next = new Map(patches);
  next.delete(rowId);
  if (changes.length > 0)
    next.set(
      rowId,
      changes.reduce<RowPatch>((row, { patch }) => rowWith(row, patch), {}),
    );
  return next;
}

export const unsavedRowsOf = oncePerPage(createUnsavedRows);
