import * as v from 'valibot';
import { orAbsent } from '../http/endpoint';
import { VIEW_LIST_PATHS, type TableViewKind } from './view-list-paths';

/** A saved view, by its kind and its id. Any `TableView` is one. */
export interface ViewRef {
  kind: TableViewKind;
  id: string;
}

export const VIEW_KINDS = Object.keys(VIEW_LIST_PATHS) as TableViewKind[];

/** With these a request of a row names the view that it goes through: in a read's query, in a save's body. */
export const viewKeyEntries = {
  view_kind: orAbsent(v.picklist(VIEW_KINDS)),
  view_id: orAbsent(v.string()),
};
export type ViewKeys = { view_kind?: TableViewKind; view_id?: string };

/** The view that a row's requests name, for the view in which its box is open. */
export const savedThroughOf = (view: ViewRef | null | undefined): ViewRef | null =>
  view ? { kind: view.kind, id: view.id } : null;
