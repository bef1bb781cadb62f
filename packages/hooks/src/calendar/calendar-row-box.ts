import type { FormRange } from '@velmora/core/calendar/form-range';
import type { DraftCalendarSeed } from '@velmora/core/custom-data/draft/draft-seeds';
import { isSavedRow } from '@velmora/core/custom-data/row/box-row';
import type { BoxRow, CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { makeDraftRow } from '@velmora/core/custom-data/row/draft-row';
import { newerCopy } from '@velmora/core/custom-data/row/row-age';
import {
  archiveRow,
  pinRow,
  readRow,
  trashRow,
  unarchiveRow,
  unpinRow,
} from '@velmora/core/custom-data/row/row-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import type { RowOpening } from '@velmora/core/table-view/address-ports';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { viewOfLinkedRow, viewOfMovedRow } from '@velmora/core/table-view/view-of-row';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createLinkRequests, NO_UNREAD_LINK, type UnreadLink } from '../table-view/link-requests';

export interface CalendarRowBoxState extends UnreadLink {
  /** The title of the row that was pressed and is still being read. */
  titleBeingRead: string | null;
  openRow: BoxRow | null;
  /** The view in which the row is open. */
  openView: CalendarView | null;
  /** The time that the person picked in the calendar for a new row. Null for a saved row. */
  seed: DraftCalendarSeed | null;
  /** The id of the row that was created in the open dialog. */
  rowMadeInThisBox: string | null;
  /**
   * Increases each time a row is opened. It is the React key of the dialog, because a new row gets its id while the
   * person is typing.
   */
  openCount: number;
}

export interface CalendarRowBoxParts {
  http: HttpClient;
  views: {
    listed(): readonly CalendarView[];
    projects(): readonly PlaceProject[];
    /** Resolves when the views and tables were read. */
    ensureLoaded(): Promise<unknown>;
  };
  /** The person who creates new rows here. */
  owner: { id: string; name: string | null };
  /** Called when rows have changed, so that everything that shows them is read again. */
  refreshAll(): void;
  /** Called with a row that was changed in its dialog, and with the view in which it is open. */
  onSaved(row: CustomDataRow, view: CalendarView): void;
  onRemoved(rowId: string): void;
  /** Tells the person why the site has refused an action. */
  onRefused(error: unknown): void;
}

/** The actions after which the row is no longer among the shown events. */
type LeavingStep = 'archive' | 'unarchive' | 'trash';

/** The open row of the calendar during one visit. */
export interface CalendarRowBox {
  store: StoreApi<CalendarRowBoxState>;
  /** Returns false if the row cannot be read or no view shows it. Its dialog opens at once, with the title. */
  openRow(rowId: string, viewId: string | null, title: string): Promise<boolean>;
  stopReading(): void;
  openRowFromLink(rowId: string, viewId: string | null): Promise<RowOpening>;
  openDraft(view: CalendarView, range: FormRange): void;
  /** Called when the address no longer contains the row. A new row stays open, because it has no address. */
  closeRow(): void;
  /** Closes the dialog if `openCount` has not changed since. */
  close(openCount: number): void;

  /**
   * Called with the rows that were saved or read in the dialog. `openCount` is the value with which that dialog was
   * opened.
   */
  updated(fresh: CustomDataRow, openCount: number): void;
  togglePin(): Promise<void>;
  /** `sendEdits` is `sendEditsBefore` of the `RowModal`. If something cannot be saved, the row and its dialog stay. */
  leave: Record<LeavingStep, (sendEdits: () => Promise<boolean>) => Promise<void>>;
}

const CLOSED = { titleBeingRead: null, openRow: null, openView: null, seed: null, rowMadeInThisBox: null };
const LEAVING_STEPS = { archive: archiveRow, unarchive: unarchiveRow, trash: trashRow };

export function createCalendarRowBox(parts: CalendarRowBoxParts): CalendarRowBox {
  const { http, views, owner, refreshAll, onSaved, onRemoved, onRefused } = parts;
  const store = createStore<CalendarRowBoxState>(() => ({ ...CLOSED, openCount: 0, ...NO_UNREAD_LINK }));
  const linkRequests = createLinkRequests(store);

  const savedRow = () => {
    const { openRow } = store.getState();
    return openRow && isSavedRow(openRow) ? openRow : null;
  };
  const read = (rowId: string, viewId: string | null) =>
    readRow(http, rowId, viewId === null ? null : { kind: 'calendar', id: viewId });
  const viewOf = (row: CustomDataRow, viewId: string | null) =>
    viewOfLinkedRow(row.custom_table_id, viewId, views.listed(), views.projects());

  const show = (openRow: BoxRow, openView: CalendarView, seed: DraftCalendarSeed | null = null) => {
    const openCount = store.getState().openCount + 1;
    store.setState({ ...CLOSED, ...NO_UNREAD_LINK, openRow, openView, seed, openCount });
  };
  const stopReading = () => {
    linkRequests.dropRequest();
    if (store.getState().titleBeingRead !== null) store.setState({ titleBeingRead: null });
  };
  const closeDialog = () => {
    linkRequests.dropRequest();
    const hadSavedRow = savedRow() !== null;
    store.setState({ ...CLOSED, ...NO_UNREAD_LINK });
    // The time or the title of the row may have changed in the dialog.
    if (hadSavedRow) refreshAll();
  };

  const leaving = (step: LeavingStep) => async (sendEdits: () => Promise<boolean>) => {
    const row = savedRow();
    if (!row || !(await sendEdits())) return;
    if (savedRow()?.id === row.id) {
      linkRequests.dropRequest();
      store.setState(CLOSED);
    }
    onRemoved(row.id);
    await LEAVING_STEPS[step](http, row.id).catch(onRefused);
    refreshAll();
  };

  return {
    store,

    async openRow(rowId, viewId, title) {
      const isNewest = linkRequests.ask();
      store.setState({ titleBeingRead: title });
      const row = await read(rowId, viewId).catch(() => null);
      // The person may have closed the dialog, or opened another row.
      if (!isNewest()) return true;
      const view = row && viewOf(row, viewId);
      if (view) {
        show(row, view);
        return true;
      }
      store.setState(CLOSED);
      linkRequests.unread(rowId);
      return false;
    },
    stopReading,

    async openRowFromLink(rowId, viewId) {
      if (savedRow()?.id === rowId) return 'opened';
      stopReading();
      const isNewest = linkRequests.ask();
      const [row] = await Promise.all([read(rowId, viewId), views.ensureLoaded()]).catch(() => []);
      if (!isNewest()) return 'unread';
      if (!row) {
        linkRequests.unread(rowId);
        return 'unread';
      }
      const view = viewOf(row, viewId);
      if (!view) return 'no-view';
      show(row, view);
      return 'opened';
    },

    openDraft(view, range) {
      linkRequests.dropRequest();
      show(makeDraftRow(view.custom_table_id, owner), view, { range, fieldId: view.calendar_field_id });
    },

    closeRow() {
      if (savedRow()) return closeDialog();
      stopReading();
      linkRequests.forget();
    },
    close(openCount) {
      // If the saves of a dialog end late, another one may be open, which must not be closed.
      if (openCount === store.getState().openCount) closeDialog();
    },

    updated(fresh, openCount) {
      const { openRow, openView, openCount: openNow } = store.getState();
      // The response to a save of a closed dialog must not be taken for the row that is open now.
      if (!openRow || !openView || openCount !== openNow) return refreshAll();
      const view = viewOfMovedRow(openView, fresh.custom_table_id, views.listed(), views.projects());
      if (!view) return closeDialog();
      onSaved(fresh, view);
      const isCreation = openRow.id === null;
      store.setState({ openRow: fresh, openView: view, ...(isCreation && { rowMadeInThisBox: fresh.id }) });
    },

    async togglePin() {
      const row = savedRow();
      if (!row) return;
      await (row.pinned_at ? unpinRow : pinRow)(http, row.id).catch(onRefused);
      const fresh = await read(row.id, store.getState().openView?.id ?? null).catch(() => null);
      const held = savedRow();
      if (fresh && held?.id === fresh.id) store.setState({ openRow: newerCopy(held, fresh) });
    },
    leave: { archive: leaving('archive'), unarchive: leaving('unarchive'), trash: leaving('trash') },
  };
}

export const useCalendarTitleBeingRead = ({ store }: CalendarRowBox): string | null =>
  useStore(store, ({ titleBeingRead }) => titleBeingRead);
export const useCalendarOpenRow = ({ store }: CalendarRowBox): BoxRow | null =>
  useStore(store, ({ openRow }) => openRow);
export const useCalendarRowBoxView = ({ store }: CalendarRowBox): CalendarView | null =>
  useStore(store, ({ openView }) => openView);
export const useCalendarRowBoxCount = ({ store }: CalendarRowBox): number =>
  useStore(store, ({ openCount }) => openCount);
export const useCalendarRowBoxSeed = ({ store }: CalendarRowBox): DraftCalendarSeed | null =>
  useStore(store, ({ seed }) => seed);
