import { gridColumns } from '@velmora/core/dataset/columns/grid-columns';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { withHeldRows } from '@velmora/core/value/with-held-rows';
import { pickedTableOf } from '@velmora/core/table-view/picked-views';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { PickedViewState } from '../address-sources';
import type { PageLists } from '../../table-view/page-lists';
import { readQuietly } from '../../table-view/read-quietly';

export interface PickedDatasetView {
  view: DatasetView | null;
  /** Null if it is not in the list of tables. */
  table: CustomTable | null;
  tableId: string | null;
  /** Empty if the view or its table is missing. */
  columns: readonly GridColumn[];
}

export interface PickedViewParts {
  lists: Pick<PageLists, 'lists' | 'reload'>;
  views(): readonly DatasetView[];
  tables(): readonly CustomTable[];
  onLeaving(): void;
  /** Called when another view or none is selected, before its rows are read. */
  onShown(viewId: string | null, former: string | null): void;
  readRows(): Promise<unknown>;
}

export interface PickedView {
  store: StoreApi<PickedViewState>;
  /** Returns the same object as long as nothing in it has changed. */
  picked(): PickedDatasetView;
  /** Shows the view without changing the address. Does nothing if it is already shown. */
  show(viewId: string | null): Promise<unknown>;
  /** Shows the view and changes the address. If the view is already shown, its rows are read again. */
  select(viewId: string | null): Promise<unknown>;
  /** Resolves when the rows of the view were read, or when another view is selected. */
  shown(viewId: string): Promise<void>;
  /** Must be called after the settings of the view or its table were saved. */
  saved(): Promise<void>;
  /**
   * Reads both lists again, and deselects a view that was deleted. If a list cannot be read, it stays as it is, and this
   * resolves to false.
   */
  rereadLists(): Promise<boolean>;
}

export function createPickedView(parts: PickedViewParts): PickedView {
  const { lists, views, tables, onLeaving, onShown, readRows } = parts;
  const store = createStore<PickedViewState>(() => ({ id: null, selects: 0 }));
  const read = pickedViewReader();
  const pickedId = () => store.getState().id;

  let newest: { viewId: string | null; ended: Promise<void> } | null = null;
  let waits: ((next: NonNullable<typeof newest>) => void)[] = [];

  const readShown = () => {
    const ended = readRows().then(
      () => {},
      () => {},
    );
    newest = { viewId: pickedId(), ended };
    const waiting = waits;
    waits = [];
    for (const tell of waiting) tell(newest);
    return ended;
  };
  const pick = (id: string | null) => {
    const former = pickedId();
    if (id === former) return false;
    onLeaving();
    store.setState({ id });
    onShown(id, former);
    return true;
  };
  const select = (viewId: string | null) => {
    pick(viewId);
    const ended = readShown();
    store.setState(({ selects }) => ({ selects: selects + 1 }));
    return ended;
  };
  const pickedIfListed = () => {
    const id = pickedId();
    return id !== null && lists.lists(id) ? id : null;
  };

  return {
    store,
    picked: () => read(pickedId(), views(), tables()),
    show: async (viewId) => (pick(viewId) ? readShown() : undefined),
    select,

    shown(viewId) {
      if (newest?.viewId === viewId && pickedId() === viewId) return newest.ended;
      return new Promise((resolve) => {
        waits.push((next) => resolve(next.viewId === viewId ? next.ended : undefined));
      });
    },

    async saved() {
      await readQuietly(lists.reload);
      await select(pickedIfListed());
    },
    async rereadLists() {
      const isRead = await readQuietly(lists.reload);
      if (pickedId() !== null && pickedIfListed() === null) await select(null);
      return isRead;
    },
  };
}

/** Combines the two lists. Everything that has not changed keeps its object, including single columns. */
function pickedViewReader() {
  let last: PickedDatasetView = { view: null, table: null, tableId: null, columns: [] };

  return (
    id: string | null,
    views: readonly DatasetView[],
    tables: readonly CustomTable[],
  ): PickedDatasetView => {
    const view = views.find((each) => each.id === id) ?? null;
    const table = pickedTableOf(view, tables);
    if (view === last.view && table === last.table) return last;
    const columns = view && table ? withHeldRows(last.columns, gridColumns(table, view)) : [];
    last = { view, table, tableId: view?.custom_table_id ?? null, columns };
    return last;
  };
}
