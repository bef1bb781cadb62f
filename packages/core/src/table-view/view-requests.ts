import type { CustomTable } from '../custom-table/table/custom-table';
import { call, type AnswerOf } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import type { TableView } from './table-view';
import {
  saveCalendarSlugEndpoint,
  saveDatasetColumnsEndpoint,
  VIEW_ENDPOINTS,
  type ViewBody,
  type ViewColumnsChange,
  type ViewMakeBody,
  type ViewPublishImpact,
  type ViewTemplateCard,
  type ViewTemplateStart,
} from './view-endpoints';
import type { TableViewKind } from './view-list-paths';

/** The views of one kind that the person may open, in the order that this person has chosen. */
export type ViewList<Kind extends TableViewKind = TableViewKind> = Omit<
  AnswerOf<(typeof VIEW_ENDPOINTS)['board']['list']>,
  'data'
> & { data: TableView<Kind>[] };

/** A saved view with its table. */
export interface SavedView<Kind extends TableViewKind = TableViewKind> {
  view: TableView<Kind>;
  table: CustomTable;
}

// Each endpoint returns views of its own kind, but TypeScript cannot infer this for a generic kind.

export const readViews = <Kind extends TableViewKind>(http: HttpClient, kind: Kind) =>
  call(http, VIEW_ENDPOINTS[kind].list) as Promise<ViewList<Kind>>;

export const makeView = <Kind extends TableViewKind>(http: HttpClient, kind: Kind, body: ViewMakeBody) =>
  call(http, VIEW_ENDPOINTS[kind].make, { body }) as Promise<SavedView<Kind>>;

export const saveView = <Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  id: string,
  body: ViewBody,
) => call(http, VIEW_ENDPOINTS[kind].save, { params: { id }, body }) as Promise<SavedView<Kind>>;

export const deleteView = (http: HttpClient, kind: TableViewKind, id: string): Promise<void> =>
  call(http, VIEW_ENDPOINTS[kind].delete, {
    params: { id },
    async look() {
      const { data, from_device: isFromDevice } = await readViews(http, kind);
      // The device has only some of the views, so one that is missing there may still exist.
      return !isFromDevice && !data.some((view) => view.id === id);
    },
  });

/** These lists are always sent completely, even if only one entry was changed. */
const WHOLE_LISTS = ['board_title_picks', 'calendar_title_picks', 'column_order'] as const;

/**
 * Saves what was changed in the dialog. The site also gets the lists as they were when the dialog was opened, so that
 * it can keep what others have changed in them since.
 */
function saveOpenedView<Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  opened: TableView<Kind>,
  body: ViewBody,
): Promise<SavedView<Kind>> {
  const stored: Partial<Record<string, unknown>> = opened;
  const before: Record<string, string[]> = {};
  for (const key of WHOLE_LISTS) if (body[key]) before[key] = (stored[key] ?? []) as string[];
  // The whole layout is only sent if its order was changed or a field was added. Otherwise the site does not need the
  // old order.
  if (body.field_layout_changed && opened.field_layout)
    before['field_layout'] = opened.field_layout.map(({ entry }) => entry);
  const hasLists = Object.keys(before).length > 0;
  return saveView(http, kind, opened.id, { ...body, ...(hasLists && { changed_from: before }) });
}

/** The requests of the dialog with a view's settings. */
export const viewBoxRequestsOver = (http: HttpClient) => ({
  makeView: <Kind extends TableViewKind>(kind: Kind, body: ViewMakeBody) => makeView(http, kind, body),
  saveView: <Kind extends TableViewKind>(kind: Kind, opened: TableView<Kind>, body: ViewBody) =>
    saveOpenedView(http, kind, opened, body),
  deleteView: (kind: TableViewKind, id: string) => deleteView(http, kind, id),
});
export type ViewBoxRequests = ReturnType<typeof viewBoxRequestsOver>;

/** The shared templates, the most used first. */
export const readViewTemplates = async (http: HttpClient, kind: TableViewKind): Promise<ViewTemplateCard[]> =>
  (await call(http, VIEW_ENDPOINTS[kind].templates)).data;

export const makeViewFromTemplate = <Kind extends TableViewKind>(
  http: HttpClient,
  kind: Kind,
  start: ViewTemplateStart,
) => call(http, VIEW_ENDPOINTS[kind].makeFromTemplate, { body: start }) as Promise<SavedView<Kind>>;

/** Returns the new value from the site. */
export const saveViewPublic = async (
  http: HttpClient,
  kind: TableViewKind,
  id: string,
  next: boolean,
): Promise<boolean> =>
  (await call(http, VIEW_ENDPOINTS[kind].setPublic, { params: { id }, body: { is_public: next } })).is_public;

export const readViewPublishImpact = (
  http: HttpClient,
  kind: TableViewKind,
  id: string,
): Promise<ViewPublishImpact> => call(http, VIEW_ENDPOINTS[kind].readPublishImpact, { params: { id } });

/** `ids` are the views of one group in the sidebar, in their new order. */
export const saveViewOrder = (http: HttpClient, kind: TableViewKind, ids: string[]): Promise<void> =>
  call(http, VIEW_ENDPOINTS[kind].saveOrder, { body: { ids } });

export const saveDatasetViewColumns = (
  http: HttpClient,
  id: string,
  change: ViewColumnsChange,
): Promise<SavedView<'dataset'>> => call(http, saveDatasetColumnsEndpoint, { params: { id }, body: change });

/** An empty text removes the Custom Link. Returns the link as the site has stored it. */
export const saveCalendarViewSlug = async (
  http: HttpClient,
  id: string,
  slug: string,
): Promise<string | null> =>
  (await call(http, saveCalendarSlugEndpoint, { params: { id }, body: { slug } })).slug;
