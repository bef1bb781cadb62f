import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { fieldListIsChanged } from '@velmora/core/custom-table/field-editor/field-list';
import type { ViewPermissionReads } from '@velmora/core/table-view/field-permissions';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { ViewBoxRequests } from '@velmora/core/table-view/view-box-requests';
import { BASIC_TAB } from '@velmora/core/table-view/view-setting-path';
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { FieldsStore } from '../picks/title-picks-store';
import { createFieldListStore, type FieldListStore } from '../../custom-table/field-editor/field-list-store';
import { createBoxTab, type BoxTabStore } from './box-tab';
import { createViewDelete, type ViewDelete } from './view-delete';

/** The current data of the page for the view whose settings are open. */
export interface ViewBoxLive<Kind extends TableViewKind = TableViewKind> {
  /** Null for a new view. */
  view: TableView<Kind> | null;
  /** The Source Table of the view. */
  table: CustomTable;
}

export interface ViewBoxPage<Kind extends TableViewKind = TableViewKind> extends ViewBoxLive<Kind> {
  /** The number of imports into the table that have ended since the page was opened. */
  importsFinished: number;
}

export type ReadableStore<State> = Pick<StoreApi<State>, 'getState' | 'getInitialState' | 'subscribe'>;

/** Whether the person may change the settings of the view itself. */
export const viewBoxCanEdit = ({ view, table }: ViewBoxLive): boolean =>
  view ? view.can_edit : table.can_create_views;

/** What all sections of an open dialog share. */
export interface ViewBoxBasis<Kind extends TableViewKind = TableViewKind> {
  kind: Kind;
  /** The name of the kind of view. */
  word: string;
  live: StoreApi<ViewBoxPage<Kind>>;
  /** The view and the table when the dialog was opened. */
  openedView: TableView<Kind> | null;
  openedTable: CustomTable;
  /** The fields of the table. One tab edits them, and the others are updated. */
  fields: FieldListStore;
  tab: BoxTabStore;
  canEdit(): boolean;
  canEditFields(): boolean;
  removal: ViewDelete;
  requests: ViewBoxRequests;
  permissionReads: ViewPermissionReads;
  /** Called when 公開分享 was saved, with the value of the site. */
  onPublished(isPublic: boolean): void;
}

export interface ViewBoxBasisSource<Kind extends TableViewKind> {
  kind: Kind;
  view: TableView<Kind> | null;
  table: CustomTable;
  openTab?: string | null | undefined;
  requests: ViewBoxRequests;
  permissionReads: ViewPermissionReads;
  onDeleted(view: TableView<Kind>): void;
  onPublished(view: TableView<Kind>): void;
  /** Closes the dialog. */
  close(): void;
}

export function createViewBoxBasis<Kind extends TableViewKind>(
  source: ViewBoxBasisSource<Kind>,
): ViewBoxBasis<Kind> {
  const { kind, view, table, openTab, requests, permissionReads, onDeleted, onPublished, close } = source;
  const word = VIEW_WORDS[kind];
  const live = createStore<ViewBoxPage<Kind>>(() => ({ view, table, importsFinished: 0 }));
  const fields = createFieldListStore();
  fields.getState().load(table);

  return {
    kind,
    word,
    live,
    openedView: view,
    openedTable: table,
    fields,
    tab: createBoxTab(openTab || BASIC_TAB),
    canEdit: () => viewBoxCanEdit(live.getState()),
    canEditFields: () => live.getState().table.can_edit_fields,
    removal: createViewDelete({
      word,
      live: live.getState,
      deleteView: (id) => requests.deleteView(kind, id),
      onDeleted: (deleted) => onDeleted(deleted as TableView<Kind>),
      close,
    }),
    requests,
    permissionReads,
    onPublished(isPublic) {
      const { view: now } = live.getState();
      if (now) onPublished({ ...now, is_public: isPublic });
    },
  };
}

/** What a kind of view needs to create its own choices in 基本設定, such as the date field of a calendar. */
export interface ViewPicksContext<Kind extends TableViewKind = TableViewKind> {
  fields: FieldsStore;
  /** Whether the save contains the list of fields. A chosen field is then sent as its index in that list. */
  sendsFields(): boolean;
  editable(): boolean;
  openedView: TableView<Kind> | null;
}

export const picksContextOf = <Kind extends TableViewKind>({
  fields,
  canEdit,
  openedView,
}: ViewBoxBasis<Kind>): ViewPicksContext<Kind> => ({
  fields,
  sendsFields: () => fieldListIsChanged(fields.getState()),
  editable: canEdit,
  openedView,
});
