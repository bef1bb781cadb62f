import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { stopWritingAhead } from '@velmora/core/web/write-ahead';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { Observable } from '../shared/use-value-from-stores';
import type { RowBox } from './row-box';
import type { RowsPage } from './rows-page';

/** What a page provides for creating a new row. The functions are called when they are needed. */
export interface NewRowRequestParts {
  /** Resolves when the tables and views of the page have been read. Rejects if that fails. */
  ensureLoaded(): Promise<unknown>;
  /** Whether it is not decided yet which views the page shows. */
  settling(): boolean;
  /** Whether a dialog is open. */
  boxOpen(): boolean;
  rowState(): RowState;
  /** Switches to 一般, because new rows are shown there. */
  backToRows(): void;
  readOnlyReason(): string | null;
  /** Why no row can be created now, or null. Only called if `readOnlyReason` returns null. */
  refusal(): string | null;
  warn(line: string): void;
  start(): void;
}

/** How an app creates a row for 新增…資料 in the program's menu. */
export interface NewRowFromMenu extends Pick<NewRowRequestParts, 'refusal' | 'start'> {
  /** Tells whether the person is asked for the view of the new row. */
  asking?: Observable & { getState(): { asking: boolean } };
}

export interface NewRowPage extends Pick<
  RowsPage,
  'lists' | 'rowState' | 'showRows' | 'openBoxes' | 'isBoxOpen'
> {
  rowBox: Pick<RowBox, 'store'>;
  newRowFromMenu: NewRowFromMenu;
}

/** Whether any dialog is open on the page. */
export const isPageCovered = ({ rowBox, newRowFromMenu, isBoxOpen }: NewRowPage): boolean =>
  rowBox.store.getState().row !== null || newRowFromMenu.asking?.getState().asking === true || isBoxOpen();

export const createNewRowRequestOn = (
  page: NewRowPage,
  { settling, warn }: Pick<NewRowRequestParts, 'settling' | 'warn'>,
): StoreApi<NewRowRequestState> =>
  createNewRowRequest({
    ensureLoaded: page.lists.ensureLoaded,
    readOnlyReason: page.lists.readOnlyReason,
    settling,
    boxOpen: () => isPageCovered(page),
    rowState: () => page.rowState.getState().picked,
    backToRows: page.showRows,
    refusal: page.newRowFromMenu.refusal,
    start: page.newRowFromMenu.start,
    warn,
  });

export interface NewRowRequestState {
  waiting: boolean;
  listsLoaded: boolean;
  /** Called by a menu outside the page, which does not know what the page shows. */
  ask(): void;
  /** Must be called when one of the conditions may have changed. */
  settle(): void;
}

/**
 * Keeps the request for a new row until the page is ready, and then creates the row once. What the person types until then
 * is for the title of the row, unless they first have to close a dialog.
 */
export function createNewRowRequest(parts: NewRowRequestParts): StoreApi<NewRowRequestState> {
  const asks = createLatestGate();

  function begin(): void {
    if (parts.rowState() !== 'rows') parts.backToRows();
    const refusal = parts.readOnlyReason() ?? parts.refusal();
    if (refusal === null) return parts.start();
    stopWritingAhead();
    parts.warn(refusal);
  }

  return createStore<NewRowRequestState>((set, get) => ({
    waiting: false,
    listsLoaded: false,

    ask() {
      const isNewest = asks.begin();
      set({ waiting: true, listsLoaded: false });
      if (parts.boxOpen()) stopWritingAhead();
      parts.ensureLoaded().then(
        () => {
          if (!isNewest()) return;
          set({ listsLoaded: true });
          get().settle();
        },
        () => {
          if (!isNewest()) return;
          set({ waiting: false });
          stopWritingAhead();
        },
      );
    },

    settle() {
      const { waiting, listsLoaded } = get();
      if (!waiting || !listsLoaded || parts.settling() || parts.boxOpen()) return;
      set({ waiting: false });
      begin();
    },
  }));
}
