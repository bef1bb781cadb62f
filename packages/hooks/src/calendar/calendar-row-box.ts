import type { FormRange } from '@velmora/core/calendar/form-range';
import type { DraftCalendarSeed } from '@velmora/core/custom-data/draft/draft-seeds';
import { isSavedRow } from '@velmora/core/custom-data/row/box-row';
import type { BoxRow, CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { makeDraftRow } from '@velmora/core/custom-data/row/draft-row';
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
import type { AddressRow, RowOpening } from '@velmora/core/table-view/address-ports';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { viewOfLinkedRow, viewOfMovedRow } from '@velmora/core/table-view/view-of-row';
import { atPress } from '@velmora/core/web/press/at-press';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createLinkAsks, NO_UNREAD_LINK, type UnreadLink } from '../table-view/link-asks';

export interface CalendarRowBoxState extends UnreadLink {
  openRow: BoxRow | null;
  /** The view that the box is open in. */
  openView: CalendarView | null;
  /** The time that a new row was opened on. */
  seed: DraftCalendarSeed | null;
  /** The row that was made in this box, while the box stays open on it. */
  rowMadeInThisBox: string | null;
  /** Counts the openings. The Row Modal is keyed on it, since a new row gets its id while somebody types into it. */
  openCount: number;
}

export interface CalendarRowBoxParts {
  http: HttpClient;
  views: {
    listed(): readonly CalendarView[];
    projects(): readonly PlaceProject[];
    /** Resolves once the views and the tables are in. */
    ensureLoaded(): Promise<unknown>;
  };
  /** Whoever makes a new row here. */
  owner: { id: string; name: string | null };
  /** Rows have changed, so all that shows them is read again. */
  refreshAll(): void;
  /** Tells the person why the site did not take a step. */
  onRefused(error: unknown): void;
}

type LeavingStep = 'archive' | 'unarchive' | 'trash';

/** The row that the calendar has open, for one visit. */
export interface CalendarRowBox {
  store: StoreApi<CalendarRowBoxState>;
  /** Returns false for a row that cannot be read, or that no view shows any more. The last press wins. */
  openRow(rowId: string, viewId: string | null): Promise<boolean>;
  openRowFromLink(rowId: string, viewId: string | null): Promise<RowOpening>;
  openDraft(view: CalendarView, range: FormRange): void;
  /** The row has left the address. A new row, which has no address, stays open. */
  closeRow(): void;
  /** Shuts the box whose opening had this count, if it is still the open one. */
  close(openCount: number): void;

  /** A Row Modal brought a row. `openCount` is that of the opening for which the modal was made. */
  updated(fresh: CustomDataRow, openCount: number): void;
  togglePin(): Promise<void>;
  /** `sendEdits` is the `sendEditsBefore` of the Row Modal. What could not be sent keeps the row and its box. */
  leave: Record<LeavingStep, (sendEdits: () => Promise<boolean>) => Promise<void>>;
}

const SHUT = { openRow: null, openView: null, seed: null, rowMadeInThisBox: null };
const LEAVING_STEPS = { archive: archiveRow, unarchive: unarchiveRow, trash: trashRow };

export function createCalendarRowBox(parts: CalendarRowBoxParts): CalendarRowBox {
  const { http, views, owner, refreshAll, onRefused } = parts;
  const store = createStore<CalendarRowBoxState>(() => ({ ...SHUT, openCount: 0, ...NO_UNREAD_LINK }));
  const asks = createLinkAsks(store);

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
    store.setState({ ...SHUT, ...NO_UNREAD_LINK, openRow, openView, seed, openCount });
  };
  const shut = () => {
    asks.giveWay();
    const hadSavedRow = savedRow() !== null;
    store.setState({ ...SHUT, ...NO_UNREAD_LINK });
    // Its time or its title may have changed in the box.
    if (hadSavedRow) refreshAll();
  };

  const leaving = (step: LeavingStep) => async (sendEdits: () => Promise<boolean>) => {
    const row = savedRow();
    if (!row || !(await sendEdits())) return;
    if (savedRow()?.id === row.id) {
      asks.giveWay();
      store.setState(SHUT);
    }
    await LEAVING_STEPS[step](http, row.id).catch(onRefused);
    refreshAll();
  };

  return {
    store,

    async openRow(rowId, viewId) {
      const press = atPress();
      const isNewest = asks.ask();
      const row = await read(rowId, viewId).catch(() => null);
      const view = row && viewOf(row, viewId);
      if (!view) return false;
      // A row that was given up for another one is not offered either.
      if (!isNewest()) return true;
      const open = () => {
        if (isNewest()) show(row, view);
      };
      press.follow(open, { title: `「${row.title ?? ''}」讀好了` });
      return true;
    },

    async openRowFromLink(rowId, viewId) {
      if (savedRow()?.id === rowId) return 'opened';
      const isNewest = asks.ask();
      const [row] = await Promise.all([read(rowId, viewId), views.ensureLoaded()]).catch(() => []);
      if (!isNewest()) return 'unread';
      if (!row) {
        asks.unread(rowId);
        return 'unread';
      }
      const view = viewOf(row, viewId);
      if (!view) return 'no-view';
      show(row, view);
      return 'opened';
    },

    openDraft(view, range) {
      asks.giveWay();
      show(makeDraftRow(view.custom_table_id, owner), view, { range, fieldId: view.calendar_field_id });
    },

    closeRow() {
      if (savedRow()) return shut();
      asks.giveWay();
      asks.forget();
    },
    close(openCount) {
      // A box that ends its saves late must not shut the one that was opened since.
      if (openCount === store.getState().openCount) shut();
    },

    updated(fresh, openCount) {
      const { openRow, openView, openCount: openNow } = store.getState();
      // A save of a box that is shut answers late. It must not pass for the row that is open by now.
      if (!openRow || !openView || openCount !== openNow) return refreshAll();
      const view = viewOfMovedRow(openView, fresh.custom_table_id, views.listed(), views.projects());
      if (!view) return shut();
      const isBirth = openRow.id === null;
      store.setState({ openRow: fresh, openView: view, ...(isBirth && { rowMadeInThisBox: fresh.id }) });
    },

    async togglePin() {
      const row = savedRow();
      if (!row) return;
      await (row.pinned_at ? unpinRow : pinRow)(http, row.id).catch(onRefused);
      const fresh = await read(row.id, store.getState().openView?.id ?? null).catch(() => null);
      if (fresh && savedRow()?.id === fresh.id) store.setState({ openRow: fresh });
    },
    leave: { archive: leaving('archive'), unarchive: leaving('unarchive'), trash: leaving('trash') },
  };
}

export function calendarAddressRowOf({ store, openRowFromLink, closeRow }: CalendarRowBox): AddressRow {
  const openedOf = ({ openRow }: CalendarRowBoxState) => openRow?.id ?? null;
  return {
    opened: () => openedOf(store.getState()),
    open: openRowFromLink,
    close: closeRow,
    subscribe: (listener) =>
      store.subscribe((state, before) => {
        if (openedOf(state) !== openedOf(before)) listener(openedOf(state));
      }),
  };
}

export const useCalendarOpenRow = ({ store }: CalendarRowBox): BoxRow | null =>
  useStore(store, ({ openRow }) => openRow);
export const useCalendarRowBoxView = ({ store }: CalendarRowBox): CalendarView | null =>
  useStore(store, ({ openView }) => openView);
export const useCalendarRowBoxCount = ({ store }: CalendarRowBox): number =>
  useStore(store, ({ openCount }) => openCount);
export const useCalendarRowBoxSeed = ({ store }: CalendarRowBox): DraftCalendarSeed | null =>
  useStore(store, ({ seed }) => seed);
