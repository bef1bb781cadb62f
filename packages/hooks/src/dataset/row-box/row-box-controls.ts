import { isSavedRow } from '@velmora/core/custom-data/row/box-row';
import {
  archiveRow,
  pinRow,
  trashRow,
  unarchiveRow,
  unpinRow,
} from '@velmora/core/custom-data/row/row-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { DatasetRowBox } from './row-box';

type Step = (rowId: string) => Promise<void>;
export type RowBoxSteps = Record<'pin' | 'unpin' | 'archive' | 'unarchive' | 'trash', Step>;

export const rowBoxStepsOver = (http: HttpClient): RowBoxSteps => ({
  pin: (rowId) => pinRow(http, rowId),
  unpin: (rowId) => unpinRow(http, rowId),
  archive: (rowId) => archiveRow(http, rowId),
  unarchive: (rowId) => unarchiveRow(http, rowId),
  trash: (rowId) => trashRow(http, rowId),
});

export interface RowBoxControlsParts {
  steps: RowBoxSteps;
  rowBox: Pick<DatasetRowBox, 'row' | 'close' | 'copies'>;
  /** Sends an action, and removes the row from the screen when it has succeeded. */
  takeOff(rowId: string, send: Step): Promise<unknown>;
  /** Tells the person about a refusal. Except for the pin, the dialog is already closed then. */
  onRefused(error: unknown): void;
}

/**
 * The actions of the open dialog for its row. `sendEdits` is `sendEditsBefore` of its `RowModal`, because the site
 * accepts no changes of a row in the trash. If something cannot be saved, the row and its dialog stay.
 */
export interface RowBoxControls {
  togglePin(): Promise<void>;
  leave: Record<'archive' | 'unarchive' | 'trash', (sendEdits: () => Promise<boolean>) => Promise<void>>;
}

export function createRowBoxControls(parts: RowBoxControlsParts): RowBoxControls {
  const { steps, rowBox, takeOff, onRefused } = parts;

  const openRow = () => {
    const row = rowBox.row();
    return row && isSavedRow(row) ? row : null;
  };

  const leaving = (step: Step) => async (sendEdits: () => Promise<boolean>) => {
    const row = openRow();
    if (!row || !(await sendEdits())) return;
    if (openRow()?.id === row.id) rowBox.close.forRowLeaving();
    const send: Step = async (rowId) => {
      try {
        await step(rowId);
      } catch (error) {
        onRefused(error);
        throw error;
      }
    };
    await takeOff(row.id, send).catch(() => {});
  };

  return {
    async togglePin() {
      const row = openRow();
      if (!row) return;
      try {
        await (row.pinned_at ? steps.unpin : steps.pin)(row.id);
      } catch (error) {
        onRefused(error);
      }
      await rowBox.copies.readAgain(row.id);
    },
    leave: {
      archive: leaving(steps.archive),
      unarchive: leaving(steps.unarchive),
      trash: leaving(steps.trash),
    },
  };
}
