import { createListeners } from '@velmora/core/async/listeners';
import { rowWith, type RowPatch, type RowPatches } from '@velmora/core/custom-data/row/row-patch';
import type { BoxRow, CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { CallOptions } from '@velmora/core/http/endpoint';
import { systemTimers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { createStore } from 'zustand/vanilla';

export interface UnsavedRowsState {
  /** By row id, what was changed on this page and is not known to be saved. */
  patches: RowPatches;
  /** The same without what is being typed in an open dialog. */
  outsideDialogs: RowPatches;
}

export type UnsavedRows = ReturnType<typeof createUnsavedRows>;

/** What was typed in the dialog of a row and is not saved yet. */
export interface DialogChanges {
  /** Shows the newest state everywhere else too. */
  show(rowId: string, patch: RowPatch): void;
  /**
   * Sends a change when those have ended that were made before the dialog was opened, which must not overwrite later ones.
   * Nobody waits for the saves of a closed dialog, so they may take until the connection returns.
   */
  send<Answer>(save: (options: Pick<CallOptions, 'isPatient'>) => Promise<Answer>): Promise<Answer>;
  /** Must be called when the dialog closes, with the promise of its last saves. Later saves of the row wait for it. */
  close(rowId: string | null, sent: Promise<unknown>): void;
}

interface Change {
  rowId: string;
  patch: RowPatch;
  isInDialog: boolean;
}

/** Earlier saves may wait for the connection for hours. A dialog that is open must tell that it cannot save. */
const EARLIER_SAVES_WITHIN_MS = 30_000;

/**
 * The changes of rows that are being saved. There is one record for the page, and whatever shows a row lays these changes
 * over it. So the grid, the board, the calendar and the row's dialog show the same at any moment, also after the person
 * has left an app and come back.
 */
export function createUnsavedRows() {
  const store = createStore<UnsavedRowsState>(() => ({ patches: new Map(), outsideDialogs: new Map() }));
  const saved = createListeners<[CustomDataRow]>();
  /**
   * By row id, the saves that later ones must not overtake. A dialog waits for all of them, and a change in a list for those
   * of closed dialogs, because `call` keeps the order of the others.
   */
  const allSaves = new Map<string, Promise<unknown>>();
  const closedDialogs = new Map<string, Promise<unknown>>();
  /** In the order in which they were made. */
  let changes: readonly Change[] = [];

  let endedCount = 0;

  const keepUntilEnded = (saves: Map<string, Promise<unknown>>, rowId: string, sent: Promise<unknown>) => {
    const ended: Promise<unknown> = Promise.allSettled([saves.get(rowId), sent]).then(() => {
      if (saves.get(rowId) === ended) saves.delete(rowId);
    });
    saves.set(rowId, ended);
  };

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
    /** The row as the person should see it. Returns the same object as long as nothing has changed. */
    shown: <Row extends BoxRow>(row: Row): Row => rowWith(row, store.getState().patches.get(row.id ?? '')),
    /**
     * Shows the change until `send` has ended. If the site refuses, the row thereby has its old values again. The requests
     * for a row are sent in order, and repeated until the site has responded, by `call`.
     */
    async save<Answer extends CustomDataRow | void>(
      rowId: string,
      patch: RowPatch,
      send: () => Promise<Answer>,
    ): Promise<Answer> {
      const change = { rowId, patch, isInDialog: false };
      put(null, change);
      try {
        const earlier = closedDialogs.get(rowId);
        const sent = pageUnsavedWork.untilSaved(earlier ? earlier.then(send) : send());
        keepUntilEnded(allSaves, rowId, sent);
        const answer = await sent;
        if (answer) saved.tell(answer);
        return answer;
      } finally {
        put(change, null);
      }
    },
    /** For a dialog that saves by itself what is typed in it. `openedId` is null for a new row. */
    openDialog(openedId: string | null): DialogChanges {
      let change: Change | null = null;
      let isInDialog = true;
      let hasEnded = false;
      const earlier = allSaves.get(openedId ?? '');
      const show = (rowId: string, patch: RowPatch) => {
        const next = !hasEnded && Object.keys(patch).length > 0 ? { rowId, patch, isInDialog } : null;
        if (change ?? next) put(change, next);
        change = next;
      };
      return {
        show,
        async send(save) {
          if (!isInDialog) await earlier;
          else if (earlier) await withinTime(() => earlier, EARLIER_SAVES_WITHIN_MS, systemTimers);
          return save({ isPatient: !isInDialog });
        },
        close(rowId, sent) {
          isInDialog = false;
          if (change) show(change.rowId, change.patch);
          if (rowId !== null)
            for (const saves of [allSaves, closedDialogs]) keepUntilEnded(saves, rowId, sent);
          const end = () => {
            hasEnded = true;
            if (change) show(change.rowId, {});
          };
          void sent.then(end, end);
        },
      };
    },
    /** The returned function tells whether a change has ended since, so that a read that began before may be outdated. */
    watch(): () => boolean {
      const before = endedCount;
      return () => endedCount !== before;
    },
    /** Calls the listener with each row as it is after a save, and before its change is removed from the record. */
    onSaved: saved.on,
    /** Must be called with a row that was saved by a dialog which has already closed. */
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
