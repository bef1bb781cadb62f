import type { DraftCalendarSeed, DraftOverride } from '@velmora/core/custom-data/draft/draft-seeds';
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
import type { AddressRow, RowOpening } from '@velmora/core/table-view/address-ports';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { viewOfLinkedRow, viewOfMovedRow } from '@velmora/core/table-view/view-of-row';
import { viewRefOf } from '@velmora/core/table-view/view-ref';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createLinkRequests, NO_UNREAD_LINK, type UnreadLink } from './link-requests';
import type { RowsPageBase } from './rows-page';

/** What a new row begins with in place of the Default Values. */
export interface NewRowSeed {
  overrides?: readonly DraftOverride[];
  /** The time that the person picked in a calendar. */
  calendar?: DraftCalendarSeed;
}

export interface RowBoxState<Kind extends TableViewKind = TableViewKind> extends UnreadLink {
  /** The open row. A new one has no id until it is saved. */
  row: BoxRow | null;
  /** The view in which the row is open. */
  view: TableView<Kind> | null;
  seed: NewRowSeed;
  /** Whether the row was created in this dialog. */
  isCreated: boolean;
  /** The title of the row that was pressed and is still being read. */
  titleBeingRead: string | null;
  /**
   * Increases each time a row is opened. It is the React key of the dialog, because a new row gets its id while the
   * person is typing.
   */
  openCount: number;
}

/** The actions after which the row is no longer on the page. */
type LeavingStep = 'archive' | 'unarchive' | 'trash';

/** What the rows of a page need from its app. */
export interface RowBoxApp<Kind extends TableViewKind> {
  /** The rows on the screen, if the app has a list of them. */
  list?: Pick<StoreApi<{ rows: readonly CustomDataRow[] }>, 'getState' | 'subscribe'>;
  /** Shows a row that was created in the dialog. */
  created(row: CustomDataRow): void;
  /** Shows a newer version of a row. */
  saved(row: CustomDataRow): void;
  /** Called when the dialog of a saved row has closed. Without it, a new row is read again. */
  closed?(): void;
  remove: Record<LeavingStep, (row: CustomDataRow) => Promise<void>>;
  togglePin?(row: CustomDataRow): Promise<void>;
  /** Returns the row of a link and the view in which it opens. Null if it cannot be opened. */
  findLinked?(rowId: string, viewId: string | null): Promise<LinkedRow<Kind> | null>;
}

interface LinkedRow<Kind extends TableViewKind> {
  row: CustomDataRow;
  view: TableView<Kind> | null;
}

/** The open row of a page during one visit. */
export interface RowBox<Kind extends TableViewKind = TableViewKind> {
  store: StoreApi<RowBoxState<Kind>>;
  /** Follows the rows on the screen, and what is saved anywhere on the page. Returns the function that stops it. */
  start(): () => void;
  open(row: CustomDataRow, view: TableView<Kind>): void;
  openNew(view: TableView<Kind>, seed?: NewRowSeed): void;
  /** Reads a row and opens it. `title` is shown meanwhile. */
  openLinked(rowId: string, viewId: string | null, title?: string): Promise<RowOpening>;
  stopReading(): void;
  /** Closes the dialog if `openCount` has not changed since. */
  close(openCount: number): void;
  /** Closes the dialog because other rows are shown. A row that is being read still opens. */
  closeForOthers(): void;
  /** Connects the open row with the address of the page. */
  addressRow: AddressRow;

  /**
   * Called with the rows that were saved or read in the dialog. `openCount` is the value with which that dialog was
   * opened.
   */
  updated(fresh: CustomDataRow, openCount: number): void;
  /** Called with each other row that was saved or read. */
  saved(fresh: CustomDataRow): void;
  readAgain(rowId: string, view: TableView | null): Promise<void>;

  togglePin(): Promise<void>;
  remove: RowBoxApp<Kind>['remove'];
  /**
   * Like `remove`, for the open row. `sendEdits` is `sendEditsBefore` of its `RowModal`. If something cannot
   * be saved, the row and its dialog stay.
   */
  leave: Record<LeavingStep, (sendEdits: () => Promise<boolean>) => Promise<void>>;
}

const CLOSED = { row: null, view: null, seed: {}, isCreated: false, titleBeingRead: null, ...NO_UNREAD_LINK };

export function createRowBox<Kind extends TableViewKind>(
  { kind, http, page, boxViews, owner, tellRefusal }: RowsPageBase<Kind>,
  app: RowBoxApp<Kind>,
): RowBox<Kind> {
  const store = createStore<RowBoxState<Kind>>(() => ({ ...CLOSED, openCount: 0 }));
  const linkRequests = createLinkRequests(store);
  /** The values of `openCount` for new rows that are not saved yet. Their dialogs may already be closed. */
  const notYetCreated = new Set<number>();
  store.subscribe(({ row }) => page.inUse.setOpen(row !== null));

  const listed = (rowId: string) => app.list?.getState().rows.find(({ id }) => id === rowId);
  const savedRow = () => {
    const { row } = store.getState();
    return row && isSavedRow(row) ? row : null;
  };

  /**
   * Closes the open row and opens the next one in a single change. Otherwise the address would contain no row for a
   * moment, as if the person had closed it.
   */
  const change = (next: Partial<RowBoxState<Kind>> = {}) => {
    const [before, { isCreated, view }] = [savedRow(), store.getState()];
    store.setState({ ...CLOSED, ...next });
    if (!before) return;
    if (app.closed) app.closed();
    // While a new row is open, the list does not show everything that is typed in its dialog.
    else if (isCreated && listed(before.id)) void readAgain(before.id, view);
  };
  const open = (row: BoxRow, view: TableView<Kind>, seed: NewRowSeed = {}) => {
    linkRequests.dropRequest();
    change({ row, view, seed, openCount: store.getState().openCount + 1 });
  };
  const close = () => {
    linkRequests.dropRequest();
    change();
  };
  /** Closes the dialog without reading anything again. */
  const putAway = () => {
    linkRequests.dropRequest();
    store.setState(CLOSED);
  };
  const stopReading = () => {
    linkRequests.dropRequest();
    if (store.getState().titleBeingRead !== null) store.setState({ titleBeingRead: null });
  };

  const saved = (fresh: CustomDataRow) => {
    app.saved(fresh);
    const held = savedRow();
    if (held?.id === fresh.id) store.setState({ row: listed(fresh.id) ?? newerCopy(held, fresh) });
  };
  async function readAgain(rowId: string, view: TableView | null): Promise<void> {
    const fresh = await readRow(http, rowId, viewRefOf(view)).catch(() => null);
    if (fresh) saved(fresh);
  }
  const followTable = ({ custom_table_id: tableId }: CustomDataRow) => {
    const before = store.getState().view!;
    const view = viewOfMovedRow(before, tableId, boxViews.listed(), boxViews.projects());
    if (!view) close();
    else if (view !== before) store.setState({ view });
  };

  async function findLinked(rowId: string, viewId: string | null): Promise<LinkedRow<Kind>> {
    const through = viewId === null ? null : { kind, id: viewId };
    const [read] = await Promise.all([
      listed(rowId) ?? readRow(http, rowId, through),
      boxViews.ensureLoaded(),
    ]);
    const row = listed(rowId) ?? read;
    return {
      row,
      view: viewOfLinkedRow(row.custom_table_id, viewId, boxViews.listed(), boxViews.projects()),
    };
  }
  async function openLinked(
    rowId: string,
    viewId: string | null,
    titleBeingRead: string | null = null,
  ): Promise<RowOpening> {
    if (savedRow()?.id === rowId) return 'opened';
    if (store.getState().row?.id === null) change();
    const isNewest = linkRequests.ask();
    store.setState({ titleBeingRead });
    const found = await (app.findLinked ?? findLinked)(rowId, viewId).catch(() => null);
    if (!isNewest()) return 'unread';
    store.setState({ titleBeingRead: null });
    // A row in the trash cannot be opened, not even by a link.
    if (!found || (listed(rowId) && page.rowState.getState().shown === 'trash')) {
      linkRequests.unread(rowId);
      return 'unread';
    }
    if (!found.view) return 'no-view';
    open(found.row, found.view);
    return 'opened';
  }

  const removing = (step: LeavingStep) => (row: CustomDataRow) => {
    if (savedRow()?.id === row.id) putAway();
    return app.remove[step](row);
  };
  const remove = { archive: removing('archive'), unarchive: removing('unarchive'), trash: removing('trash') };
  const leaving = (step: LeavingStep) => async (sendEdits: () => Promise<boolean>) => {
    const before = savedRow();
    if (!before || !(await sendEdits())) return;
    const now = savedRow();
    await remove[step](now?.id === before.id ? now : (listed(before.id) ?? before));
  };

  return {
    store,
    start() {
      const stops = [
        page.unsaved.onSaved(saved),
        app.list?.subscribe(() => {
          const held = savedRow();
          const row = held && listed(held.id);
          if (row && row !== held) store.setState({ row });
        }),
      ];
      return () => {
        for (const stop of stops) stop?.();
      };
    },
    open: (row, view) => open(listed(row.id) ?? row, view),
    openNew(view, seed) {
      open(makeDraftRow(view.custom_table_id, owner), view, seed);
      notYetCreated.add(store.getState().openCount);
    },
    openLinked,
    stopReading,
    close(openCount) {
      // If the saves of a dialog end late, another one may be open, which must not be closed.
      if (openCount === store.getState().openCount) close();
    },
    closeForOthers: () => change(),
    addressRow: {
      opened: () => store.getState().row?.id ?? null,
      open: openLinked,
      close() {
        if (savedRow()) return close();
        // A new row stays open, because it has no address.
        stopReading();
        linkRequests.forget();
      },
      putAway,
      subscribe: (listener) =>
        store.subscribe(({ row }, before) => {
          if (row?.id !== before.row?.id) listener(row?.id ?? null);
        }),
    },

    updated(fresh, openCount) {
      const { row, openCount: openNow } = store.getState();
      const isOpen = openCount === openNow && row !== null;
      if (!notYetCreated.delete(openCount)) {
        saved(fresh);
        if (isOpen && savedRow()?.id === fresh.id) followTable(fresh);
        return;
      }
      if (isOpen) store.setState({ row: fresh, isCreated: true });
      // A new row may be saved after its dialog was closed.
      if (isOpen || page.rowState.getState().shown === 'rows') app.created(fresh);
    },
    saved,
    readAgain,

    async togglePin() {
      const row = savedRow();
      if (!row) return;
      if (app.togglePin) return app.togglePin(row);
      await (row.pinned_at ? unpinRow : pinRow)(http, row.id).catch(tellRefusal);
      await readAgain(row.id, store.getState().view);
    },
    remove,
    leave: { archive: leaving('archive'), unarchive: leaving('unarchive'), trash: leaving('trash') },
  };
}

/** The actions for an app that has one way to remove a row. `run` sends the action and updates the page. */
export function removalsOver(
  http: HttpClient,
  run: (rowId: string, step: (rowId: string) => Promise<void>) => Promise<void>,
): RowBoxApp<TableViewKind>['remove'] {
  const removal = (step: typeof archiveRow) => (row: CustomDataRow) => run(row.id, (id) => step(http, id));
  return { archive: removal(archiveRow), unarchive: removal(unarchiveRow), trash: removal(trashRow) };
}
