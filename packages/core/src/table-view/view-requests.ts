import { addsFields } from '../custom-table/field-editor/field-list';
import type { CustomTable } from '../custom-table/table/custom-table';
import { readTable } from '../custom-table/table/table-requests';
import { columnOrderOf, tokenOf } from '../dataset/columns/column-order';
import { mergedList } from '../form/merged-list';
import { call, type AnswerOf, type Fresh } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import type { DatasetView, TableView } from './table-view';
import { replacesLists, viewBodyOver, type OpenedViewSettings } from './view-body-over-newest';
import {
  saveCalendarSlugEndpoint,
  saveDatasetColumnsEndpoint,
  viewEndpoints,
  type ViewBody,
  type ViewColumnsChange,
  type ViewPublishImpact,
  type ViewTemplateCard,
} from './view-endpoints';
import type { TableViewKind } from './view-list-paths';

/** The views of one kind that the person may open, in the order that this person has chosen. */
export type ViewList<Kind extends TableViewKind = TableViewKind> = Omit<
  AnswerOf<(typeof viewEndpoints)['board']['list']>,
  'data'
> & { data: TableView<Kind>[] };

/** A saved view with its table. */
export interface SavedView<Kind extends TableViewKind = TableViewKind> {
  view: TableView<Kind>;
  table: CustomTable;
}

// Each endpoint returns views of its own kind, but TypeScript cannot infer this for a generic kind.

export const readViews = <Kind extends TableViewKind>(http: HttpClient, kind: Kind) =>
  call(http, viewEndpoints[kind].list) as Promise<ViewList<Kind>>;

export const saveView = <Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  id: string,
  body: Fresh<ViewBody>,
) => call(http, viewEndpoints[kind].save, { params: { id }, body }) as Promise<SavedView<Kind>>;

export const deleteView = (http: HttpClient, kind: TableViewKind, id: string): Promise<void> =>
  call(http, viewEndpoints[kind].delete, {
    params: { id },
    look: async () => !(await readViews(http, kind)).data.some((view) => view.id === id),
  });

interface ViewAndTable<Kind extends TableViewKind> {
  view: TableView<Kind>;
  table: CustomTable;
}

/** Reads them just before a save, which replaces whole lists that others may have changed. */
async function readNewest<Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  shown: TableView<Kind>,
): Promise<ViewAndTable<Kind>> {
  const [{ data: views }, table] = await Promise.all([
    readViews(http, kind),
    readTable(http, shown.custom_table_id),
  ]);
  // If the view was deleted, the site refuses the save.
  return { view: views.find(({ id }) => id === shown.id) ?? shown, table };
}

/** Saves what was changed in the dialog, and keeps what others have changed since it was opened. */
export function saveOpenedView<Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  opened: OpenedViewSettings<Kind>,
  body: ViewBody,
): Promise<SavedView<Kind>> {
  const { view, fields, fieldsOverNewest } = opened;
  const overNewest = async () => viewBodyOver(body, opened, await readNewest(http, kind, view));
  if (!body.table || !addsFields(fields))
    return fieldsOverNewest.outcomeOf(saveView(http, kind, view.id, replacesLists(body) ? overNewest : body));
  const look = async () => {
    const newest = await readNewest(http, kind, view);
    return fieldsOverNewest.isSaved(fields, newest.table) ? newest : null;
  };
  const request = { params: { id: view.id }, body: overNewest, look: look as never };
  const saved = call(http, { ...viewEndpoints[kind].save, whenLost: 'if-missing' }, request);
  return fieldsOverNewest.outcomeOf(saved as Promise<SavedView<Kind>>);
}

/** The shared templates, the most used first. */
export const readViewTemplates = async (http: HttpClient, kind: TableViewKind): Promise<ViewTemplateCard[]> =>
  (await call(http, viewEndpoints[kind].templates)).data;

/** Returns the new value from the site. */
export const saveViewPublic = async (
  http: HttpClient,
  kind: TableViewKind,
  id: string,
  next: boolean,
): Promise<boolean> =>
  (await call(http, viewEndpoints[kind].setPublic, { params: { id }, body: { is_public: next } })).is_public;

export const readViewPublishImpact = (
  http: HttpClient,
  kind: TableViewKind,
  id: string,
): Promise<ViewPublishImpact> => call(http, viewEndpoints[kind].readPublishImpact, { params: { id } });

/** Saves the order of the views in one group of the sidebar, and keeps what was moved in another window since. */
export function saveViewOrder(
  http: HttpClient,
  kind: TableViewKind,
  { before, changed }: { before: readonly string[]; changed: readonly string[] },
): Promise<void> {
  const ids = async () => {
    const { data: views } = await readViews(http, kind);
    const newest = views.map(({ id }) => id).filter((id) => before.includes(id));
    return mergedList({ before, changed, newest }, String);
  };
  return call(http, viewEndpoints[kind].saveOrder, { body: { ids } });
}

/** `shown` is the view before the change. */
export function saveDatasetViewColumns(
  http: HttpClient,
  shown: DatasetView,
  { column_order: order, ...change }: ViewColumnsChange,
): Promise<SavedView<'dataset'>> {
  const orderOverNewest = async () => {
    const { view, table } = await readNewest(http, 'dataset', shown);
    const [before, changed, newest] = [shown.column_order, order!, view.column_order].map((column_order) =>
      columnOrderOf(table, { column_order }).map((entry): string => tokenOf(entry)),
    ) as [string[], string[], string[]];
    return mergedList({ before, changed, newest }, String);
  };
  const body = { ...change, ...(order && { column_order: orderOverNewest }) };
  return call(http, saveDatasetColumnsEndpoint, { params: { id: shown.id }, body });
}

/** An empty text removes the Custom Link. Returns the link as the site has stored it. */
export const saveCalendarViewSlug = async (
  http: HttpClient,
  id: string,
  slug: string,
): Promise<string | null> =>
  (await call(http, saveCalendarSlugEndpoint, { params: { id }, body: { slug } })).slug;
