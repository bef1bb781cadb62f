/*
 * Runs the conversion of a row into a page and holds what its dialog shows. A conversion first
 * flushes unsent changes, then checks whether any are left, and only then sends the request
 * through the passed parts. On success the dialog closes, the page is queued as a child block of
 * its parent, and opening it is left to the press that started the conversion. Unsent changes and
 * failures are put into `error` instead.
 */
import {
  ROW_CONVERT_DONE,
  ROW_CONVERT_FAILED,
  ROW_CONVERT_UNSURE,
} from '@velmora/core/custom-data/row-modal/row-dialog-words';
import type { ConvertedRow, RowConversion } from '@velmora/core/custom-data/row/convert-row';
import { failedWords } from '@velmora/core/http/failure-lines';
import { logError } from '@velmora/core/http/log-error';
import { atPress } from '@velmora/core/web/press/at-press';
import { createStore, type StoreApi } from 'zustand/vanilla';

export type RowConvertPick = Omit<RowConversion, 'title'>;

export interface RowConvertParts {
  /** Sends all unsent changes. */
  flush(): Promise<void>;
  /** Why the row cannot be converted now: unsent changes would be missing in the page. Null if there are none. */
  unsentLine(): string | null;
  rowId(): string | null;
  convert(id: string, pick: RowConvertPick): Promise<ConvertedRow>;
  queueChildBlock(parentId: string | null, childId: string): void;
  openPage(link: string): void;
}

/** The dialog 轉為文件, which converts a row into a page. */
export interface RowConvertState {
  open: boolean;
  busy: boolean;
  /** The message of the last failure. */
  error: string | null;
  start(): void;
  close(): void;
  convert(pick: RowConvertPick): Promise<void>;
}
export type RowConvertStore = StoreApi<RowConvertState>;

export function createRowConvertStore(parts: RowConvertParts): RowConvertStore {
  let isCancelled = false;
  return createStore<RowConvertState>((set, get) => ({
    open: false,
    busy: false,
    error: null,
    start: () => set({ open: true, error: null }),
    close() {
      // Takes effect only while `convert` still waits for the flush. Once the request is sent,
      // closing hides the dialog, but the conversion runs to its end.
      isCancelled = true;
      set({ open: false });
    },

    async convert(pick) {
      if (get().busy) return;
      const press = atPress();
      isCancelled = false;
      set({ busy: true, error: null });
      try {
        await parts.flush();
        const rowId = parts.rowId();
        // Read after the flush, which can also end because a save failed. Converting then would
        // leave those changes out of the page.
        const unsentLine = parts.unsentLine();
        if (unsentLine !== null) set({ error: unsentLine });
        else if (rowId !== null && !isCancelled) {
          const page = await parts.convert(rowId, pick);
          set({ open: false });
          parts.queueChildBlock(page.parent_id, page.id);
          press.ifStillWaiting(() => parts.openPage(page.link), {
            title: ROW_CONVERT_DONE,
            to: page.link,
          });
        }
      } catch (error) {
        logError('Failed to convert the row', error);
        set({ error: failedWords(error, ROW_CONVERT_FAILED, ROW_CONVERT_UNSURE) });
      }
      set({ busy: false });
    },
  }));
}
