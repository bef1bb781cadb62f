import { withCardMembers } from '@velmora/core/board/cards/drawn-cards';
import type { DraftOverride } from '@velmora/core/custom-data/draft/draft-seeds';
import { isSavedRow } from '@velmora/core/custom-data/row/box-row';
import type { BoxRow, CustomDataRow, DraftRow } from '@velmora/core/custom-data/row/custom-data-row';
import { makeDraftRow } from '@velmora/core/custom-data/row/draft-row';
import { readRow } from '@velmora/core/custom-data/row/row-requests';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import type { RowOpening } from '@velmora/core/table-view/address-ports';
import type { BoardView } from '@velmora/core/table-view/table-view';
import { viewOfLinkedRow, viewOfMovedRow } from '@velmora/core/table-view/view-of-row';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createLinkRequests, NO_UNREAD_LINK, type UnreadLink } from '../../table-view/link-requests';
import type { BoardCards } from '../cards/board-cards';

export interface BoardRowBoxState extends UnreadLink {
  /** The id of the open row, if it is saved. */
  openRowId: string | null;
  /** The view in which the row is open. Also set for a new row. */
  openView: BoardView | null;
  /** A copy of the open row, for when the loaded cards do not contain it. */
  boxCopy: CustomDataRow | null;
  /** The new row in the dialog, until it is saved. */
  draft: DraftRow | null;
  /** Values that a new row gets instead of Default Values, such as that of its column. */
  draftOverrides: readonly DraftOverride[];
  /**
   * Increases each time a row is opened. It is the React key of the dialog, because a new row gets its id while the
   * person is typing.
   */
  openCount: number;
  /** The id of the row that was created in the open dialog. */
  rowMadeInThisBox: string | null;
}

export interface BoardRowBoxParts {
  http: HttpClient;
  cards: BoardCards;
  views: {
    listed(): readonly BoardView[];
    projects(): readonly PlaceProject[];
    /** Resolves when the views and tables were read. */
    ensureLoaded(): Promise<unknown>;
  };
  /** The Row State of the cards on the screen. */
  shownState(): RowState;
}

/** The actions after which the row is no longer among the shown cards. */
type LeavingStep = 'archive' | 'unarchive' | 'trash';

export interface BoardRowBox {
  store: StoreApi<BoardRowBoxState>;
  /** The current data of the open row. */
  row(): BoxRow | null;
  /** Follows the cards on the screen. Returns the function that stops it. */
  start(): () => void;

  openCard(row: CustomDataRow, view: BoardView): void;
  openDraftNote(
    view: BoardView,
    owner: { id: string; name: string | null },
    overrides?: readonly DraftOverride[],
  ): void;
  openRowFromLink(rowId: string, viewId: string | null): Promise<RowOpening>;
  /** Called when the address no longer contains the row. A new row stays open, because it has no address. */
  closeRow(): void;
  /** Called when the person leaves the page. Nothing is read after that. */
  putAway(): void;
  /** Closes the dialog if `openCount` has not changed since. */
  close(openCount: number): void;

  /**
   * Called with the rows that were saved or read in the dialog. `openCount` is the value with which that dialog was
   * opened.
   */
  updated(fresh: CustomDataRow, openCount: number): void;
  /** The actions in the menu of a card. */
  card: Record<LeavingStep, (row: CustomDataRow) => Promise<void>>;
  /**
   * The actions in the open dialog. `sendEdits` is `sendEditsBefore` of its `RowModal`. If something cannot be saved,
   * the row and its dialog stay.
   */
  modal: Record<LeavingStep, (sendEdits: () => Promise<boolean>) => Promise<void>> & {
    togglePin(): Promise<void>;
  };
  refreshTheBoxCopy(rowId: string, change: Partial<CustomDataRow>): void;
}

const CLOSED = {
  openRowId: null,
  openView: null,
  boxCopy: null,
  draft: null,
  draftOverrides: [],
  rowMadeInThisBox: null,
};

/** The open row of the board during one visit. */
export function createBoardRowBox({ http, cards, views, shownState }: BoardRowBoxParts): BoardRowBox {
  const store = createStore<BoardRowBoxState>(() => ({ ...CLOSED, openCount: 0, ...NO_UNREAD_LINK }));
  const linkRequests = createLinkRequests(store);
  /** The values of `openCount` for new rows that are not saved yet. Their dialogs may already be closed. */
  const notYetCreated = new Set<number>();

  const loadedRow = (rowId: string | null) =>
    cards.store.getState().rows.find(({ id }) => id === rowId) ?? null;

  /**
   * Closes the open row and opens the next one in a single change. Otherwise the address would contain no row for a
   * moment, as if the person had closed it.
   */
  const change = (next: Partial<BoardRowBoxState> = {}) => {
    const { rowMadeInThisBox: made } = store.getState();
    store.setState({ ...CLOSED, ...NO_UNREAD_LINK, ...next });
    // The card of a new row may not show everything that was typed in the dialog, so it is read again when that closes.
    if (made !== null && loadedRow(made)) void cards.readCardAgain(made);
  };
  const open = (next: Partial<BoardRowBoxState>) => {
    const openCount = store.getState().openCount + 1;
    change({ ...next, openCount });
    return openCount;
  };
  const closeDialog = () => {
    linkRequests.dropRequest();
    change();
  };

  const row = (): BoxRow | null => {
    const { draft, openRowId, boxCopy } = store.getState();
    return draft ?? (openRowId === null ? null : (loadedRow(openRowId) ?? boxCopy));
  };

  const refreshTheBoxCopy = (rowId: string, fresh: Partial<CustomDataRow>) => {
    const { boxCopy } = store.getState();
    if (boxCopy?.id === rowId)
      store.setState({ boxCopy: withCardMembers(boxCopy, { ...boxCopy, ...fresh }) });
  };

  const showCreated = (created: CustomDataRow) => {
    cards.addCreated(created);
    store.setState({ draft: null, openRowId: created.id, boxCopy: created, rowMadeInThisBox: created.id });
  };

  const followTable = (fresh: CustomDataRow) => {
    const { openView, openRowId } = store.getState();
    if (!openView || openRowId !== fresh.id) return;
    const view = viewOfMovedRow(openView, fresh.custom_table_id, views.listed(), views.projects());
    if (!view) closeDialog();
    else if (view !== openView) store.setState({ openView: view });
  };

  const leaving = (step: LeavingStep) => (removed: CustomDataRow) => {
    const { openRowId, rowMadeInThisBox: made } = store.getState();
    // Without this, `closeDialog` would read the row again, although it is being removed.
    if (made === removed.id) store.setState({ rowMadeInThisBox: null });
    if (openRowId === removed.id) closeDialog();
    return cards.actions[step](removed);
  };
  const card = { archive: leaving('archive'), unarchive: leaving('unarchive'), trash: leaving('trash') };

  const openSavedRow = () => {
    const opened = row();
    return opened && isSavedRow(opened) ? opened : null;
  };
  const leavingModal = (step: LeavingStep) => async (sendEdits: () => Promise<boolean>) => {
    const before = openSavedRow();
    if (!before || !(await sendEdits())) return;
    const now = openSavedRow();
    await card[step](now?.id === before.id ? now : (loadedRow(before.id) ?? before));
  };

  return {
    store,
    row,
    start: () =>
      cards.store.subscribe(() => {
        const { openRowId, boxCopy } = store.getState();
        const held = loadedRow(openRowId);
        if (held && held !== boxCopy) store.setState({ boxCopy: held });
      }),

    openCard(pressed, openView) {
      linkRequests.dropRequest();
      open({ openRowId: pressed.id, boxCopy: loadedRow(pressed.id) ?? pressed, openView });
    },

    openDraftNote(openView, owner, draftOverrides = []) {
      linkRequests.dropRequest();
      const draft = makeDraftRow(openView.custom_table_id, owner);
      notYetCreated.add(open({ draft, openView, draftOverrides }));
    },

    async openRowFromLink(rowId, viewId) {
      if (store.getState().openRowId === rowId) return 'opened';
      if (store.getState().draft) change();
      const isNewest = linkRequests.ask();
      const through = viewId === null ? null : { kind: 'board' as const, id: viewId };
      const [read] = await Promise.all([
        loadedRow(rowId) ?? readRow(http, rowId, through),
        views.ensureLoaded(),
      ]).catch(() => []);
      if (!isNewest()) return 'unread';
      const linked = loadedRow(rowId) ?? read;
      // A card in the trash cannot be opened, not even by a link.
      if (!linked || (loadedRow(rowId) && shownState() === 'trash')) {
        linkRequests.unread(rowId);
        return 'unread';
      }
      const openView = viewOfLinkedRow(linked.custom_table_id, viewId, views.listed(), views.projects());
      if (!openView) return 'no-view';
      open({ openRowId: rowId, boxCopy: linked, openView });
      return 'opened';
    },

    closeRow() {
      linkRequests.dropRequest();
      if (store.getState().draft) linkRequests.forget();
      else change();
    },
    putAway() {
      linkRequests.dropRequest();
      store.setState(CLOSED);
    },
    close(openCount) {
      // If the saves of a dialog end late, another one may be open, which must not be closed.
      if (openCount === store.getState().openCount) closeDialog();
    },

    updated(fresh, openCount) {
      const isOpen = openCount === store.getState().openCount;
      const isCreation = notYetCreated.delete(openCount);
      if (isCreation && isOpen && store.getState().draft) return showCreated(fresh);
      // A new row may be saved after its dialog was closed.
      if (isCreation) return shownState() === 'rows' ? cards.addCreated(fresh) : undefined;
      cards.applySave(fresh);
      const { pinned_at: _pin, ...changes } = fresh;
      refreshTheBoxCopy(fresh.id, changes);
      if (isOpen) followTable(fresh);
    },

    card,
    modal: {
      archive: leavingModal('archive'),
      unarchive: leavingModal('unarchive'),
      trash: leavingModal('trash'),
      async togglePin() {
        const opened = openSavedRow();
        if (opened) await cards.actions.togglePin(opened);
      },
    },
    refreshTheBoxCopy,
  };
}
