import type { QueryClient } from '@tanstack/react-query';
import { refusedStepLine } from '@velmora/core/custom-data/row/refused-step-line';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createGroupToggles, type GroupToggles } from '../custom-data/rows-list/group-toggles';
import { createRowGroups, type RowGroups, type RowGroupsParts } from '../custom-data/rows-list/row-groups';
import { createShownList, type ShownList } from '../custom-data/rows-list/shown-list';
import type { UnsavedRows } from '../custom-data/unsaved-rows/unsaved-rows';
import { createRowFilterStore, type RowFilterStore } from '../custom-table/row-filter/row-filter-store';
import {
  createSortActions,
  type SortActions,
  type SortActionsParts,
} from '../custom-table/row-order/sort-actions';
import { createSortSettingStore, type SortSettings } from '../custom-table/row-order/sort-setting-store';
import type { TableListStore } from '../custom-table/table-list-store';
import { createListInUse, type ListInUse } from '../list-in-use/list-in-use';
import { createOpenBoxes, isAnyBoxOpen, type OpenBoxes } from './open-boxes';
import { createPageLists, type PageLists } from './page-lists';
import { createRowSearch, type RowSearch } from './row-search';
import { createRowStateStore, type RowStateStore } from './row-state-store';
import { listedProjects, listedViews } from './view-list';
import type { ViewPageParts } from './view-page-parts';

export interface RowsPageParts extends ViewPageParts {
  timers?: Pick<Timers, 'after'>;
}

/**
 * What a page of rows is made of, for one visit. The 資料集, the 看板 and the 行事曆 add what only they have:
 *
 *     createRowsPage ─┬─ createRowBox        the open row
 *                     ├─ createPickedViews   several views at once: 看板, 行事曆
 *                     └─ createRowsList      a list that is searched, sorted and grouped: 資料集, 看板
 */
export interface RowsPage<Kind extends TableViewKind = TableViewKind> {
  queryClient: QueryClient;
  tableList: TableListStore;
  lists: PageLists;
  views(): readonly TableView<Kind>[];
  tables(): readonly CustomTable[];

  openBoxes: StoreApi<OpenBoxes>;
  /** Whether a dialog that is listed in `openBoxes` is open. */
  isBoxOpen(): boolean;
  /** The number of imports that have ended during the visit, successfully or not. */
  importCount: StoreApi<{ count: number }>;

  /** 一般, 封存 or 垃圾桶. */
  rowState: RowStateStore;
  /** Switches to 一般. */
  showRows(): void;
  rowFilter: RowFilterStore;
  /** The changes of rows that are being saved, which are laid over everything that is drawn. */
  unsaved: UnsavedRows;
  /** What the person does with the rows. They keep their places meanwhile. */
  inUse: ListInUse;
}

/** `read` is called when other rows are asked for. */
export function createRowsPage<Kind extends TableViewKind>(
  kind: Kind,
  parts: RowsPageParts,
  read: () => void,
) {
  const { http, queryClient, tableList, unsaved, memory, currentUser, toast } = parts;
  const isOnline = parts.isOnline ?? (() => true);
  const warn = (title: string) => void toast?.show({ title, tone: 'warning' });
  const openBoxes = createOpenBoxes();
  const rowState = createRowStateStore();
  const lists = createPageLists({ kind, http, queryClient, tableList, isOnline });
  const page: RowsPage<Kind> = {
    queryClient,
    tableList,
    lists,
    views: () => listedViews(queryClient, kind),
    tables: () => tableList.getState().tables,
    openBoxes,
    isBoxOpen: () => isAnyBoxOpen(openBoxes.getState()),
    importCount: createStore(() => ({ count: 0 })),
    rowState,
    showRows() {
      rowState.getState().pick('rows');
      read();
    },
    rowFilter: createRowFilterStore({
      page: kind,
      localMemory: memory,
      mayLackFields: lists.areFromDevice,
      onChangedWithoutSet: read,
    }),
    unsaved,
    inUse: createListInUse(),
  };
  return {
    kind,
    http,
    page,
    isOnline,
    warn,
    tellRefusal: (error: unknown) => warn(refusedStepLine(error)),
    /** The person who creates new rows here. */
    owner: { id: currentUser.id, name: currentUser.name },
    /** What the dialog of a row needs to know of the views. */
    boxViews: {
      listed: page.views,
      projects: () => listedProjects(queryClient, kind),
      ensureLoaded: page.lists.ensureLoaded,
    },
  };
}

export type RowsPageBase<Kind extends TableViewKind> = ReturnType<typeof createRowsPage<Kind>>;

export interface RowsList extends GroupToggles {
  search: RowSearch;
  sortSetting: SortSettings;
  sort: SortActions;
  shownList: ShownList;
  /** The field by which the rows are grouped. Null if they are not, or if the table no longer has it. */
  groupField(): CustomTableField | null;
  /** The groups on the screen. Only used if the rows are in groups. */
  groups: RowGroups;
}

export interface RowsListParts extends Pick<SortActionsParts, 'offers' | 'groupOffers'> {
  page: 'dataset' | 'board';
  legacyOrder?: Parameters<typeof createSortSettingStore>[0]['legacy'];
  /** The table whose field may group the rows. */
  table(): CustomTable | null;
  /** Reads the rows from the start. */
  read(): unknown;
  groups: Pick<RowGroupsParts, 'readGroups' | 'readBatch' | 'positionOfCreated'>;
}

export function createRowsList(
  { inUse, unsaved }: Pick<RowsPage, 'inUse' | 'unsaved'>,
  { memory, timers, isOnline = () => true }: RowsPageParts,
  { page, legacyOrder, table, read, groups: groupReads, ...offers }: RowsListParts,
): RowsList {
  const sortSetting = createSortSettingStore({
    memory,
    app: page,
    ...(legacyOrder && { legacy: legacyOrder }),
  });
  const sort = createSortActions({ sortSetting, ...offers, reload: read });
  const groupField = () => table()?.fields.find(({ id }) => String(id) === sort.grouping().field) ?? null;
  const groups = createRowGroups({
    ...groupReads,
    groupField,
    unsaved,
    inUse,
    isStacked: page === 'dataset',
  });
  return {
    search: createRowSearch({ read, ...(timers && { timers }) }),
    sortSetting,
    sort,
    shownList: createShownList(isOnline),
    groupField,
    groups,
    ...createGroupToggles(sort, groups),
  };
}
