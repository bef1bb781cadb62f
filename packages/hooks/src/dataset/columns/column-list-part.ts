import {
  columnListAfterMove,
  columnListItems,
  columnListPiece,
  columnListWithHidden,
  isSavedColumn,
  openedColumnList,
  type ColumnListFields,
  type ColumnListItem,
  type ColumnListState,
} from '@velmora/core/dataset/column-list/column-list';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import type { ViewBody } from '@velmora/core/table-view/view-endpoints';
import { createStore, type StoreApi } from 'zustand/vanilla';

type Watched = Pick<StoreApi<unknown>, 'getState' | 'subscribe'>;

export interface ColumnListPartOptions {
  /** Null for a new view. */
  view: DatasetView | null;
  /** The table when the dialog was opened. */
  openedTable: CustomTable;
  /** The fields in the same dialog. */
  fields: { store: Watched; read(): ColumnListFields };
  canEdit(): boolean;
}

/** 資料集列表: the columns of a view, as a part of its settings. */
export interface ColumnListPart {
  store: StoreApi<ColumnListState>;
  stores: Watched[];
  items(): ColumnListItem[];
  /** Both arguments are indexes in the shown list. */
  move(from: number, to: number): void;
  hide(key: string): void;
  show(key: string): void;
  /** False for a new field. Until it is saved, it stays the last visible column. */
  canDrag(key: string): boolean;
  piece(): ViewBody;
  dirty(): boolean;
  blocker(): null;
  editable(): boolean;
  write(body: ViewBody): void;
}

export function createColumnListPart({
  view,
  openedTable,
  fields,
  canEdit,
}: ColumnListPartOptions): ColumnListPart {
  const opened = openedColumnList(view, openedTable);
  const store = createStore<ColumnListState>(() => opened);
  const items = () => columnListItems(store.getState(), fields.read());
  const piece = () => columnListPiece(opened, store.getState(), fields.read());
  const canDrag = (key: string) => canEdit() && isSavedColumn(key);
  const setHidden = (key: string, isHidden: boolean) => {
    if (canEdit()) store.setState(columnListWithHidden(store.getState(), key, isHidden));
  };

  return {
    store,
    stores: [store, fields.store],
    items,
    move(from, to) {
      const key = items()[from]?.key;
      if (key === undefined || !canDrag(key)) return;
      const next = columnListAfterMove(store.getState(), fields.read(), openedTable, from, to);
      if (next) store.setState(next);
    },
    hide: (key) => setHidden(key, true),
    show: (key) => setHidden(key, false),
    canDrag,
    piece,
    dirty: () => Object.keys(piece()).length > 0,
    blocker: () => null,
    editable: canEdit,
    write: (body) => void Object.assign(body, piece()),
  };
}
