import type { BoxRow, CustomDataRow, DraftRow } from '@velmora/core/custom-data/row/custom-data-row';
import { makeDraftRow } from '@velmora/core/custom-data/row/draft-row';
import { newerCopy } from '@velmora/core/custom-data/row/row-age';
import { readRow } from '@velmora/core/custom-data/row/row-requests';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import type { TableView } from '@velmora/core/table-view/table-view';
import { viewOfMovedRow } from '@velmora/core/table-view/view-of-row';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { TrashedRowBoxStore } from '../../custom-data/trashed-row-box';
import { createLinkRequests, NO_UNREAD_LINK, type UnreadLink } from '../../table-view/link-requests';

export interface RowBoxState extends UnreadLink {
  /** The id of the open row, if it is saved. */
  openRowId: string | null;
  /** The new row in the dialog, until it is saved. */
  draft: DraftRow | null;
  /** The row that was created in this dialog. */
  created: CustomDataRow | null;
  /** Whether the row was created in another table than the shown one. */
  createdElsewhere: boolean;
  /** A copy of the open row, for when the grid no longer contains it. */
  held: CustomDataRow | null;
  /** The view in which the row is open. */
  boxView: TableView | null;
  /**
   * Increases each time a row is opened. It is the React key of the dialog, because a new row gets its id while the
   * person is typing.
   */
  key: number;
}

/** The rows on the screen. */
export interface RowBoxRows {
  rows(): readonly CustomDataRow[];
  subscribe(listener: () => void): () => void;
  change: {
    /** Does nothing if the row is not in the list. */
    replace(fresh: CustomDataRow): unknown;
    created(fresh: CustomDataRow): unknown;
  };
}

export interface RowBoxParts {
  http: HttpClient;
  rows: RowBoxRows;
  /** The id of the shown view. */
  viewId(): string | null;
  tableId(): string | null;
  views: {
    /** The shown view. */
    open(): TableView | null;
    listed(): readonly TableView[];
    projects(): readonly PlaceProject[];
  };
  /** The Row State of the rows on the screen. */
  shownState(): RowState;
  trashedBox: TrashedRowBoxStore;
  /** The person who creates new rows here. */
  owner(): { id: string; name: string | null };
  link: {
    ensureLoaded(): Promise<unknown>;
    lists(viewId: string): boolean;
    /** Resolves when the rows of the view were read. The address that contains the row also selects the view. */
    shown(viewId: string): Promise<unknown>;
  };
}

export interface DatasetRowBox {
  store: StoreApi<RowBoxState>;
  /** The current data of the open row. */
  row(): BoxRow | null;
  /** Follows the rows of the grid. Returns the function that stops it. */
  start(): () => void;
  open: {
    /** Handles 新增資料: opens a new row. */
    draft(): void;
    /** Called when a row of the grid is clicked. */
    line(row: CustomDataRow): void;
    fromAddress(rowId: string, isStillAsked: () => boolean): Promise<void>;
  };
  openFromLink(rowId: string, viewId: string | null): Promise<'opened' | 'unread'>;
  close: {
    /** Closes the dialog, and cancels a link that is being opened. */
    quietly(): void;
    /** Called when another view is selected. */
    forViewChange(): void;
    /** Called when the person leaves the 資料集. */
    asPageLeaves(): void;
    /** Called when the row is being removed from the grid. */
    forRowLeaving(): void;
  };
  copies: {
    replace(fresh: CustomDataRow): void;
    readAgain(rowId: string): Promise<void>;
    /**
     * Called with the rows that were saved or read in the dialog. `key` is the one with which that dialog was opened.
     */
    saved(fresh: CustomDataRow, key: number): void;
  };
}

const SHUT = {
  openRowId: null,
  draft: null,
  created: null,
  createdElsewhere: false,
  held: null,
  boxView: null,
};

/** The open row of the 資料集 during one visit. */
export function createDatasetRowBox(parts: RowBoxParts): DatasetRowBox {
  const { http, rows, viewId, tableId, views, shownState, trashedBox, owner, link } = parts;
  const store = createStore<RowBoxState>(() => ({ ...SHUT, key: 0, ...NO_UNREAD_LINK }));
  const linkRequests = createLinkRequests(store);

  const loadedRow = (rowId: string | null) => rows.rows().find(({ id }) => id === rowId) ?? null;
  const readFromSite = (rowId: string) => {
    const id = viewId();
    return readRow(http, rowId, id === null ? null : { kind: 'dataset', id });
  };

  const replace = (fresh: CustomDataRow) => {
    rows.change.replace(fresh);
    const { created, held } = store.getState();
    const copyOf = (row: CustomDataRow | null) => (row?.id === fresh.id ? newerCopy(row, fresh) : row);
    store.setState({ created: copyOf(created), held: copyOf(held) });
  };

  const readAgain = async (rowId: string) => {
    const fresh = await readFromSite(rowId).catch(() => null);
    if (fresh) replace(fresh);
  };

  /**
   * Closes the open row and opens the next one in a single change. Otherwise the address would contain no row for a
   * moment, as if the person had closed it.
   */
  const change = (next: Partial<RowBoxState> = {}) => {
    const { created } = store.getState();
    store.setState({ ...SHUT, ...next });
    trashedBox.getState().close();
    // While a new row is open, the grid does not show what is typed in it, so it is read again when its dialog closes.
    if (created && created.custom_table_id === tableId() && loadedRow(created.id)) void readAgain(created.id);
  };
  const open = (next: Partial<RowBoxState>) =>
    change({ ...next, boxView: views.open(), key: store.getState().key + 1, ...NO_UNREAD_LINK });
  const openOn = (row: CustomDataRow) => open({ openRowId: row.id, held: row });

  const quietly = () => {
    linkRequests.dropRequest();
    change(NO_UNREAD_LINK);
  };

  const fromAddress = async (rowId: string, isStillAsked: () => boolean) => {
    if (store.getState().openRowId === rowId) return;
    const held = loadedRow(rowId);
    // Links cannot open a row in the trash.
    if (held && shownState() === 'trash') return linkRequests.unread(rowId);
    if (held) return openOn(held);

    const table = tableId();
    const read = await readFromSite(rowId).catch(() => null);
    if (!isStillAsked() || tableId() !== table) return;
    if (read && read.custom_table_id === table) openOn(read);
    else linkRequests.unread(rowId);
  };

  const follow = () => {
    const { openRowId, held } = store.getState();
    const row = loadedRow(openRowId);
    if (row && row !== held) store.setState({ held: row });
  };

  const showCreated = (created: CustomDataRow) => {
    const createdElsewhere = created.custom_table_id !== tableId();
    // A single change, because a moment without an open row would remove the dialog while the person is typing.
    store.setState({ draft: null, openRowId: created.id, created, createdElsewhere });
    if (!createdElsewhere) rows.change.created(created);
  };

  const followTable = (row: CustomDataRow) => {
    const { boxView, openRowId } = store.getState();
    if (!boxView || openRowId !== row.id) return;
    const view = viewOfMovedRow(boxView, row.custom_table_id, views.listed(), views.projects());
    if (!view) quietly();
    else if (view !== boxView) store.setState({ boxView: view });
  };

  return {
    store,
    row() {
      const { draft, openRowId, held, created } = store.getState();
      return draft ?? (openRowId === null ? null : (loadedRow(openRowId) ?? held ?? created));
    },
    start: () => rows.subscribe(follow),

    open: {
      draft() {
        const table = tableId();
        const { openRowId, draft } = store.getState();
        if (table === null || openRowId !== null || draft) return;
        linkRequests.dropRequest();
        open({ draft: makeDraftRow(table, owner()) });
      },
      line(row) {
        if (shownState() === 'trash') return trashedBox.getState().open(row);
        linkRequests.dropRequest();
        openOn(row);
      },
      fromAddress,
    },

    async openFromLink(rowId, linkedViewId) {
      if (store.getState().openRowId === rowId) return 'opened';
      const isNewest = linkRequests.ask();
      const areListsRead = await link.ensureLoaded().then(
        () => true,
        () => false,
      );
      if (!areListsRead || !isNewest() || linkedViewId === null || !link.lists(linkedViewId)) return 'unread';
      await link.shown(linkedViewId);
      if (!isNewest() || viewId() !== linkedViewId) return 'unread';
      await fromAddress(rowId, isNewest);
      return store.getState().openRowId === rowId ? 'opened' : 'unread';
    },

    close: {
      quietly,
      forViewChange: () => change(),
      asPageLeaves() {
        linkRequests.dropRequest();
        store.setState(SHUT);
        trashedBox.getState().close();
      },
      forRowLeaving() {
        store.setState({ created: null });
        quietly();
      },
    },

    copies: {
      replace,
      readAgain,
      saved(fresh, key) {
        const { draft, key: openKey } = store.getState();
        // The response to a save of a closed dialog must not be taken for the new row that is open now.
        if (key !== openKey) return replace(fresh);
        if (draft) return showCreated(fresh);
        replace(fresh);
        followTable(fresh);
      },
    },
  };
}
