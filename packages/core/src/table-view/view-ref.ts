import * as v from 'valibot';
import { lenientOptional } from '../http/endpoint';
import { VIEW_LIST_PATHS, type TableViewKind } from './view-list-paths';

/** Identifies a saved view. Every `TableView` can be used as one. */
export interface ViewRef {
  kind: TableViewKind;
  id: string;
}

export const VIEW_KINDS = Object.keys(VIEW_LIST_PATHS) as TableViewKind[];

/**
 * Names the view through which the person has access to a row. Part of the query when reading, and of the body when
 * saving.
 */
export const viewKeyEntries = {
  view_kind: lenientOptional(v.picklist(VIEW_KINDS)),
  view_id: lenientOptional(v.string()),
};
export type ViewKeys = { view_kind?: TableViewKind; view_id?: string };

/** Only the kind and the id of the view, for requests that name it. */
export const viewRefOf = (view: ViewRef | null | undefined): ViewRef | null =>
  view ? { kind: view.kind, id: view.id } : null;
