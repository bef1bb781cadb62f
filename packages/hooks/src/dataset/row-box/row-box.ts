import type { BoxRow, CustomDataRow, DraftRow } from '@velmora/core/custom-data/row/custom-data-row';
import { makeDraftRow } from '@velmora/core/custom-data/row/draft-row';
import { readRow } from '@velmora/core/custom-data/row/row-requests';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import type { TableView } from '@velmora/core/table-view/table-view';
import { viewOfMovedRow } from '@velmora/core/table-view/view-of-row';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { TrashedRowBoxStore } from '../../custom-data/trashed-row-box';
import { createLinkAsks, NO_UNREAD_LINK, type UnreadLink } from '../../table-view/link-asks';

export interface RowBoxState extends UnreadLink {
  /** The saved row that the box is open on. */
  openRowId: string | null;
  /** The new row that the box is open on, until the site holds it. */
  draft: DraftRow | null;
  /** The row that was made in this box. */
  born: CustomDataRow | null;
  /** It was made in another table than the one on screen. */
  bornAway: boolean;
  /** The box's own copy of the open row, for when the rows in hand leave it out. */
  held: CustomDataRow | null;
  /** The view in which the box is open. */
  boxView: TableView | null;
  /** Counts the openings. The Row Modal is keyed on it, since a new row gets its id while somebody types into it. */
  key: number;
}

/** The rows on screen. */
export interface RowBoxRows {
  rows(): readonly CustomDataRow[];
  subscribe(listener: () => void): () => void;
  change: {
    /** Does nothing for a row that is not in hand. */
    replace(fresh: CustomDataRow): unknown;
    born(fresh: CustomDataRow): unknown;
  };
}

export interface RowBoxParts {
  http: HttpClient;
  rows: RowBoxRows;
  /** The view on screen and its table. */
  viewId(): string | null;
  tableId(): string | null;
  views: {
    /** The view on screen. */
    open(): TableView | null;
    listed(): readonly TableView[];
    projects(): readonly PlaceProject[];
  };
  /** The Row State that the rows on screen belong to. */
  shownState(): RowState;
  trashedBox: TrashedRowBoxStore;
  /** Whoever makes a new row here. */
  owner(): { id: string; name: string | null };
  link: {
    ensureLoaded(): Promise<unknown>;
    lists(viewId: string): boolean;
    /** Resolves once a read of the view's rows has ended. The address that names the row also picks the view. */
    shown(viewId: string): Promise<unknown>;
  };
}

export interface DatasetRowBox {
  store: StoreApi<RowBoxState>;
  /** The open row as it is now. */
  row(): BoxRow | null;
  /** Follows the rows in hand. Returns the function that stops it. */
  start(): () => void;
  open: {
    /** 新增資料. */
    draft(): void;
    /** A line of the grid was pressed. */
    line(row: CustomDataRow): void;
    fromAddress(rowId: string, isStillAsked: () => boolean): Promise<void>;
  };
  openFromLink(rowId: string, viewId: string | null): Promise<'opened' | 'unread'>;
  close: {
    quietly(): void;
    /** Another view is shown. */
    forViewChange(): void;
    asPageLeaves(): void;
    /** The row is on its way out of the rows on screen. */
    forRowLeaving(): void;
  };
  copies: {
    replace(fresh: CustomDataRow): void;
    readAgain(rowId: string): Promise<void>;
    /** A Row Modal brought a row. `key` is that of the opening for which the modal was made. */
    saved(fresh: CustomDataRow, key: number): void;
  };
}

const SHUT = { openRowId: null, draft: null, born: null, bornAway: false, held: null, boxView: null };

/** The row that the 資料集 has open, for one visit. */
export function createDatasetRowBox(parts: RowBoxParts): DatasetRowBox {
  const { http, rows, viewId, tableId, views, shownState, trashedBox, owner, link } = parts;
  const store = createStore<RowBoxState>(() => ({ ...SHUT, key: 0, ...NO_UNREAD_LINK }));
  const asks = createLinkAsks(store);

  const inHand = (rowId: string | null) => rows.rows().find(({ id }) => id === rowId) ?? null;
  const readAlone = (rowId: string) => {
    const id = viewId();
    return readRow(http, rowId, id === null ? null : { kind: 'dataset', id });
  };

  const replace = (fresh: CustomDataRow) => {
    rows.change.replace(fresh);
    const { born, held } = store.getState();
    const isBorn = born?.id === fresh.id;
    const isHeld = held?.id === fresh.id;
    if (isBorn || isHeld) store.setState({ ...(isBorn && { born: fresh }), ...(isHeld && { held: fresh }) });
  };

  const readAgain = async (rowId: string) => {
    const fresh = await readAlone(rowId).catch(() => null);
    if (fresh) replace(fresh);
  };

  /**
   * Closes the open box, and opens the next one in the same change. With two changes, the page's address would lose
   * its row for a moment, as if the person had closed it.
   */
  const change = (next: Partial<RowBoxState> = {}) => {
    const { born } = store.getState();
    store.setState({ ...SHUT, ...next });
    trashedBox.getState().close();
    // The line of a new row does not follow what is typed in its box, so it is read again once the box closes.
    if (born && born.custom_table_id === tableId() && inHand(born.id)) void readAgain(born.id);
  };
  const open = (next: Partial<RowBoxState>) =>
    change({ ...next, boxView: views.open(), key: store.getState().key + 1, ...NO_UNREAD_LINK });
  const openOn = (row: CustomDataRow) => open({ openRowId: row.id, held: row });

  const quietly = () => {
    asks.giveWay();
    change(NO_UNREAD_LINK);
  };

  const fromAddress = async (rowId: string, isStillAsked: () => boolean) => {
    if (store.getState().openRowId === rowId) return;
    const held = inHand(rowId);
    // No link opens a row in the trash, which has no box of its own.
    if (held && shownState() === 'trash') return asks.unread(rowId);
    if (held) return openOn(held);

    const table = tableId();
    const read = await readAlone(rowId).catch(() => null);
    if (!isStillAsked() || tableId() !== table) return;
    if (read && read.custom_table_id === table) openOn(read);
    else asks.unread(rowId);
  };

  const follow = () => {
    const { openRowId, held } = store.getState();
    const row = inHand(openRowId);
    if (row && row !== held) store.setState({ held: row });
  };

  const takeBirth = (born: CustomDataRow) => {
    const bornAway = born.custom_table_id !== tableId();
    // In one change: a moment without an open row would take the box away under the hands of whoever types.
    store.setState({ draft: null, openRowId: born.id, born, bornAway });
    if (!bornAway) rows.change.born(born);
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
      const { draft, openRowId, held, born } = store.getState();
      return draft ?? (openRowId === null ? null : (inHand(openRowId) ?? held ?? born));
    },
    start: () => rows.subscribe(follow),

    open: {
      draft() {
        const table = tableId();
        const { openRowId, draft } = store.getState();
        if (table === null || openRowId !== null || draft) return;
        asks.giveWay();
        open({ draft: makeDraftRow(table, owner()) });
      },
      line(row) {
        if (shownState() === 'trash') return trashedBox.getState().open(row);
        asks.giveWay();
        openOn(row);
      },
      fromAddress,
    },

    async openFromLink(rowId, linkedViewId) {
      if (store.getState().openRowId === rowId) return 'opened';
      const isNewest = asks.ask();
      const areListsIn = await link.ensureLoaded().then(
        () => true,
        () => false,
      );
      if (!areListsIn || !isNewest() || linkedViewId === null || !link.lists(linkedViewId)) return 'unread';
      await link.shown(linkedViewId);
      if (!isNewest() || viewId() !== linkedViewId) return 'unread';
      await fromAddress(rowId, isNewest);
      return store.getState().openRowId === rowId ? 'opened' : 'unread';
    },

    close: {
      quietly,
      forViewChange: () => change(),
      asPageLeaves() {
        asks.giveWay();
        store.setState(SHUT);
        trashedBox.getState().close();
      },
      forRowLeaving() {
        store.setState({ born: null });
        quietly();
      },
    },

    copies: {
      replace,
      readAgain,
      saved(fresh, key) {
        const { draft, key: openKey } = store.getState();
        // A save of a box that is shut answers late. It must not pass for the new row that is open by now.
        if (key !== openKey) return replace(fresh);
        if (draft) return takeBirth(fresh);
        replace(fresh);
        followTable(fresh);
      },
    },
  };
}
