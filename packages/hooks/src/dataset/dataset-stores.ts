/*
 * Builds the state of one visit to the dataset page by wiring its separate stores together. A
 * picked view, the row state, filter, search, sort and grouping are gathered into one question,
 * which the grid reads send and whose answers fill the rows. What was asked is remembered, so that
 * an answer is credited to that question and not to later choices. Rows, reads, bulk changes and
 * the row box refer to each other, so many callbacks look up constants that are declared further
 * down; none of these may be called before the function has built them all.
 */
import { rowFilterOf } from '@velmora/core/custom-table/row-filter/shown-row-filter';
import {
  viewRowFilterBasis,
  type RowFilterBasis,
} from '@velmora/core/custom-table/row-filter/row-filter-basis';
import { groupFieldOffersOf } from '@velmora/core/custom-table/row-grouping/row-grouping';
import { readRow } from '@velmora/core/custom-data/row/row-requests';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { ordersQuery } from '@velmora/core/custom-table/row-order/sort-line';
import { viewSortOffersOf } from '@velmora/core/custom-table/row-order/sort-offers';
import { offerLostWords } from '@velmora/core/workspace/lost-words';
import { olderOrderAsLine, readRowOrder, sortKeyOfColumn } from '@velmora/core/dataset/columns/column-sort';
import { holdsAPick, statisticPicks } from '@velmora/core/dataset/statistics/statistic-picks';
import type { AddressPick } from '@velmora/core/table-view/address-ports';
import { viewRefOf } from '@velmora/core/table-view/view-ref';
import { createGroupedRows, createPlainRows } from '../custom-data/rows-list/rows-source';
import { type AskedList } from '../custom-data/rows-list/shown-list';
import {
  createTrashedRowBoxStore,
  trashedRowStepsOver,
  type TrashedRowBoxStore,
} from '../custom-data/trashed-row-box';
import { watchViewList } from '../table-view/watch-view-list';
import { datasetAddressPickOf } from './address-sources';
import type { NewRowFromMenu } from '../table-view/new-row-request';
import { createRowBox, removalsOver, type RowBox } from '../table-view/row-box';
import { createDatasetBulk, type DatasetBulk } from './bulk/dataset-bulk';
import { createCellEdit, type CellEdit } from './cells/cell-edit';
import { createCellSaves, type CellSaves } from './cells/cell-saves';
import { createColumnSave, type ColumnSave } from './columns/column-save';
import { createColumnSettings, type ColumnSettings } from './columns/column-settings';
import { createColumnStatistics, type ColumnStatisticsReads } from './columns/column-statistics';
import { createGridSettingStore, type GridSettings } from './columns/grid-setting-store';
import { newRowRefusal } from './page/dataset-new-row';
import { createErrorLine, type ErrorLine } from './page/error-line';
import { createPickedView, type PickedDatasetView, type PickedView } from './page/picked-view';
import { createDatasetRows, type DatasetRows } from './rows/dataset-rows';
import { createGridReads, listAskedBy, type GridQuestion } from './rows/grid-question';
import {
  createRowsList,
  createRowsPage,
  type RowsList,
  type RowsPage,
  type RowsPageParts,
} from '../table-view/rows-page';

export type DatasetParts = RowsPageParts;

/** The state of one visit of the 資料集. Components select single values from the stores and call the functions. */
export interface DatasetStores extends RowsPage<'dataset'>, RowsList {
  pickedView: PickedView;
  /** The shown view with its table and columns. Components read it with `usePickedDatasetView`. */
  picked(): PickedDatasetView;
  /** Calls the listener whenever the result of `picked()` may have changed. */
  subscribeToPicked(listener: () => void): () => void;

  addressPick: AddressPick;

  /** The rows on the screen, as one list or in groups. */
  rows: DatasetRows;
  /** The ids of the visible rows, from top to bottom. Rows in collapsed or hidden groups are not included. */
  rowsOnScreen(): string[];
  errorLine: ErrorLine;

  /** The text that is being typed in a cell. */
  cellEdit: CellEdit;
  cellSaves: CellSaves;
  gridSetting: GridSettings;
  columnSave: ColumnSave;
  columnSettings: ColumnSettings;
  statistics: ColumnStatisticsReads;

  /** Handles the sort button of a column. */
  pressOrder(columnId: string): void;
  filterBasis(): RowFilterBasis;

  rowBox: RowBox<'dataset'>;
  /** Opens a row that was clicked in the grid. */
  pressRow(row: CustomDataRow): void;
  /** Handles 新增資料. */
  startNewRow(): void;
  newRowFromMenu: NewRowFromMenu;
  trashedBox: TrashedRowBoxStore;
  bulk: DatasetBulk;
}

/** Sends no requests. The visit begins with `startDataset`. */
export function createDatasetStores(parts: DatasetParts): DatasetStores {
  const { http, memory, currentUser, toast, clipboard } = parts;
  // Wrapped in a function because rows is declared much further down. Passing rows.load directly
  // would throw here.
  const readAgain = () => void rows.load();
  const base = createRowsPage('dataset', parts, readAgain);
  const { page, isOnline, warn, tellRefusal } = base;
  const { queryClient, tableList, lists, rowState, rowFilter, unsaved, inUse } = page;

  const errorLine = createErrorLine();
  const cellEdit = createCellEdit(isOnline);
  const gridSetting = createGridSettingStore({ memory });

  const pickedView = createPickedView({
    lists,
    views: page.views,
    tables: page.tables,
    // The text that is being typed in a cell belongs to the previous view.
    onLeaving: () => cellEdit.getState().end(),
    // Clears what belonged to the former view: its rows, search words and bulk progress. The
    // widths and the sort are switched to the new view instead, since they are stored per view. If
    // a deleted view is followed by another view, the open row does close, because it stays only
    // while no view is shown.
    onShown(viewId, former) {
      rows.forget();
      search.getState().clear();
      gridSetting.select(viewId);
      sortSetting.select(viewId);
      // If a colleague has deleted the view, the open row stays, because the person may still be typing in it.
      const wasDeleted = former !== null && !lists.lists(former);
      if (viewId !== null || !wasDeleted) rowBox.closeForOthers();
      bulk.progress.getState().forget();
    },
    readRows: () => rows.load(),
  });
  const { picked } = pickedView;
  // The id comes straight from the store, so it can be known before the view and table behind
  // picked() have loaded.
  const pickedId = () => pickedView.store.getState().id;

  const list = createRowsList(page, parts, {
    page: 'dataset',
    // The old order names a column, so it can only be turned into a sort line with the columns of
    // the same view. For another view, or while the columns are still missing, the answer is
    // undefined rather than a line made from the wrong columns.
    legacyOrder(viewId) {
      const { columns } = picked();
      if (viewId !== pickedId() || columns.length === 0) return undefined;
      const kept = readRowOrder(gridSetting.legacyOrder(viewId), columns);
      const line = kept && olderOrderAsLine(kept, columns);
      return line && [line];
    },
    offers() {
      const { view, table } = picked();
      return view && table ? viewSortOffersOf(view, table) : [];
    },
    groupOffers() {
      const { view, table } = picked();
      return table ? groupFieldOffersOf(table, view?.field_words) : [];
    },
    table: () => picked().table,
    read: readAgain,
    groups: {
      // Both functions look up reads when they are called, because it is created after the list
      // that receives them.
      readGroups: () => reads.readGroups(),
      readBatch: (token, offset) => reads.readGroupBatch(token, offset),
    },
  });
  const { search, sortSetting, sort, shownList, groupField, groups } = list;
  const filterBasis = () => {
    const { view, table } = picked();
    return viewRowFilterBasis({ pickedView: view, pickedTable: table, currentUser });
  };

  // Collects the current choices anew on each call, so a question is a picture of one moment. It
  // is null while no view is picked, and then there is nothing to read.
  const questionNow = (): GridQuestion | null => {
    const viewId = pickedId();
    if (viewId === null) return null;
    return {
      viewId,
      view: rowState.getState().picked,
      filter: rowFilterOf(rowFilter.getState().kept, filterBasis()).wire,
      search: search.getState().forRead(),
      orders: ordersQuery(sort.lines()),
      grouping: sort.grouping(),
    };
  };
  // Used both for the figures under the columns and for those of the groups, so the two agree on
  // whether any statistic is in use.
  const holdsPick = () => {
    const { view, columns } = picked();
    return view !== null && holdsAPick(statisticPicks(view, columns));
  };
  const statistics = createColumnStatistics({
    http,
    viewId: pickedId,
    rowState: () => rowState.getState().picked,
    // Takes the filter from the same question as the rows, so that the figures and the list are
    // narrowed by the same conditions.
    filter: () => questionNow()?.filter ?? null,
    holdsAPick: holdsPick,
  });

  // These two variables hold what the latest read asked for. They are written when a read is asked
  // and used when it is answered or fails. The stores may have moved on by then: if the person
  // picks the trash while the rows are being read, the answer still belongs to the rows.
  let askedState = rowState.getState().picked;
  let askedList: AskedList | null = null;
  const reads = createGridReads({
    http,
    statistics,
    now: questionNow,
    groupFigures: holdsPick,
    onAsked(question) {
      askedState = rowState.getState().picked;
      askedList = question && listAskedBy(question);
      // Bulk changes are told of the question too, including null, so that they can follow which
      // list is being asked for.
      bulk.onAsked(question);
    },
  });

  // The plain and the grouped source are both created once, and drawsGroups chooses between them.
  // The callbacks tie the answers to the row state, the selection, the error line and the figures.
  const rows: DatasetRows = createDatasetRows({
    unsaved,
    plain: createPlainRows({
      read: reads.read,
      // rows is still being built at this point, so it can only be looked up inside a function.
      readFirstAgain: () => rows.rereadLoaded(),
      positionOfCreated: () => 0,
      inUse,
    }),
    grouped: createGroupedRows(groups, groupField, unsaved),
    // Groups need a connection as well as a chosen field. Without either, the rows are drawn as
    // one list.
    drawsGroups: () => isOnline() && groupField() !== null,
    tableId: () => picked().tableId,
    onAnswered(isSeen) {
      rowState.getState().answered(askedState);
      bulk.onAnswered();
      shownList.answered(askedList);
      errorLine.readSucceeded();
      if (isSeen) errorLine.clear();
      // For a list without groups, the response with the first rows contains the figures.
      if (rows.store.getState().isGrouped) statistics.refresh();
    },
    onFailed() {
      errorLine.readFailed();
      // The second check runs only if the row state has not already answered yes. Both compare
      // with what was asked, not with the choices of this moment.
      return rowState.getState().failed(askedState) || shownList.showsOtherRowsThan(askedList);
    },
    onChanged: statistics.refresh,
    // bulk is created after rows because it needs them, so these two callbacks look it up late.
    onTakenOff: (rowId) => bulk.onTakenOff(rowId),
    onCreated: (rowId) => bulk.onCreated(rowId),
  });
  const bulk: DatasetBulk = createDatasetBulk({ http, rows, inUse });
  // The count of the rows says nothing about the trash, and the other way round. Other changes of
  // this store leave the pick as it is and must not discard the count.
  rowState.subscribe((state, before) => {
    if (state.picked !== before.picked) rows.forgetCount();
  });

  const isFoldedOrHidden = (token: string) => {
    const { hidden, folded } = sort.grouping();
    return hidden.includes(token) || folded.includes(token);
  };
  // With groups, only the batches of open groups count. If the first group holds rows 1 and 2, the
  // second is collapsed with row 3 and the third holds row 4, the result is 1, 2, 4. Rows that
  // have not been read yet are missing from it.
  const rowsOnScreen = () => {
    // Inside this function, list means the plain rows and hides the outer list of the page.
    const { isGrouped, rows: list } = rows.store.getState();
    const open = groups.store.getState().groups.filter(({ token }) => !isFoldedOrHidden(token));
    const shown = isGrouped ? open.flatMap(({ batches }) => batches.store.getState().rows) : list;
    return shown.map(({ id }) => id);
  };

  // Shared by the trash dialog and the removals of the row box. A refusal is told to the person
  // here and does not reach the caller, so a promise that resolves does not prove that the row was
  // taken off.
  const takeOff = (rowId: string, step: (rowId: string) => Promise<void>) =>
    rows.change.takeOff(rowId, step).catch(tellRefusal);
  const trashedBox = createTrashedRowBoxStore({ steps: trashedRowStepsOver(http), run: takeOff });
  const rowBox: RowBox<'dataset'> = createRowBox(base, {
    list: rows.store,
    saved: rows.change.replace,
    // The person may have moved to a view of another table before the new row was saved. Such a
    // row must not enter the rows on the screen.
    created(row) {
      if (row.custom_table_id === picked().tableId) rows.change.created(row);
    },
    remove: removalsOver(http, takeOff),
    async findLinked(rowId, viewId) {
      // Without this wait, a link that is opened first could find an empty list and be taken for a
      // link to an unknown view.
      await lists.ensureLoaded();
      if (viewId === null || !lists.lists(viewId)) return null;
      try {
        // picked() describes the linked view only once it is shown, so it is read after this wait
        // and not before.
        await pickedView.shown(viewId);
        const { view, tableId } = picked();
        // A row that is already loaded is used as it is, which saves a request. The table is
        // compared in both cases, so a link that joins a row to a view of another table gives
        // null.
        const held = rows.store.getState().rows.find(({ id }) => id === rowId);
        const row = held ?? (await readRow(http, rowId, viewRefOf(view)));
        return row.custom_table_id === tableId ? { row, view } : null;
      } finally {
        // The person has selected another view meanwhile.
        if (pickedId() !== viewId) rowBox.stopReading();
      }
    },
  });
  // The dialog of a row in the trash has no address, so it closes whenever the page opens or closes another one.
  rowBox.store.subscribe(() => trashedBox.getState().close());

  // Does nothing while no view is loaded or a row is open, so that the open row is not replaced by
  // an empty one.
  const startNewRow = () => {
    const { view } = picked();
    if (view && !rowBox.store.getState().row) rowBox.openNew(view);
  };

  const columnSave = createColumnSave({
    http,
    queryClient,
    tableList,
    reloadLists: lists.reload,
    // Looked up on each call, so that a save works with the view of that moment and not the one at
    // creation.
    view: () => picked().view,
    onFailed: errorLine.saveFailed,
    warn,
    onSaved: errorLine.saveSucceeded,
  });

  // The page and the list are spread first, so a member that is named below them wins over one of
  // the same name.
  return {
    ...page,
    ...list,
    pickedView,
    picked,
    // picked() is put together from the chosen id, the tables and the cached list of views, so all
    // three are watched. One change may call the listener more than once. The returned function
    // ends all three subscriptions.
    subscribeToPicked(listener) {
      const stops = [
        pickedView.store.subscribe(listener),
        tableList.subscribe(listener),
        watchViewList(queryClient, 'dataset', listener),
      ];
      return () => {
        for (const stop of stops) stop();
      };
    },

    addressPick: datasetAddressPickOf(pickedView, lists),

    rows,
    rowsOnScreen,
    errorLine,

    cellEdit,
    cellSaves: createCellSaves({
      http,
      unsaved,
      shownView: () => viewRefOf(picked().view),
      columns: () => picked().columns,
      errorLine,
      keepWords: cellEdit.getState().keepRefused,
      // Without a toast there is no place to offer the words, and they are not offered here.
      offerWords(title, words) {
        if (toast) offerLostWords(toast, clipboard, { title, words, copyLabel: '複製內容' });
      },
      warn,
    }),
    gridSetting,
    columnSave,
    columnSettings: createColumnSettings({ columnSave, picked, refreshFigures: statistics.refresh }),
    statistics,

    // A press on an unknown column, or on one that has no sort key, is ignored.
    pressOrder(columnId) {
      const column = picked().columns.find(({ id }) => id === columnId);
      const key = column && sortKeyOfColumn(column);
      if (key) sort.press(key);
    },
    filterBasis,

    rowBox,
    pressRow(row) {
      const { view } = picked();
      // The click landed on a row that is already drawn, so the shown state decides and not the
      // picked one, which may be ahead while a read is under way. Rows in the trash open in their
      // own dialog, which needs no view.
      if (rowState.getState().shown === 'trash') trashedBox.getState().open(row);
      else if (view) rowBox.open(row, view);
    },
    startNewRow,
    newRowFromMenu: { refusal: () => newRowRefusal(picked()), start: startNewRow },
    trashedBox,
    bulk,
  };
}
