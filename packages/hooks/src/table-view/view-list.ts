import { queryOptions, useQuery, type QueryClient } from '@tanstack/react-query';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { withHeldRows } from '@velmora/core/value/with-held-rows';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { readViews, type ViewList } from '@velmora/core/table-view/view-requests';
import { TEMPLATE_CARDS_ROOT } from '@velmora/core/template/template-cards';
import { withHeldTemplateRating } from '@velmora/core/template/template-rating';
import type { RatingAnswer } from '@velmora/core/template/template-records';
import { useHttpClient } from '../http/http-client-context';

// The cached list of the views of each kind. All pages share it.

/** Use exactly this key to watch the list and to read it again. */
export const viewListKey = (kind: TableViewKind) => ['table-view', 'list', kind] as const;

export const viewListQuery = <Kind extends TableViewKind>(http: HttpClient, kind: Kind) =>
  queryOptions({
    queryKey: viewListKey(kind),
    async queryFn({ client }): Promise<ViewList<Kind>> {
      const changesOf = () => client.getQueryState(viewListKey(kind))?.dataUpdateCount;
      for (;;) {
        const changes = changesOf();
        const list = await readViews(http, kind);
        // The list was changed during the read, so this response may be older. The read is repeated and not cancelled,
        // because others may be waiting for it.
        if (changesOf() === changes) return list;
      }
    },
    // By default, the cache compares the views by their position, so those that have moved would get new objects.
    structuralSharing: (held, next) => withHeldViews(held as ViewList | undefined, next as ViewList),
  });

export const useViewList = <Kind extends TableViewKind>(kind: Kind) =>
  useQuery(viewListQuery(useHttpClient(), kind));

/**
 * Whether the device has stored no view of this kind. There may be some at the site, also while the list is read again
 * after the connection has returned.
 */
export const hasNoStoredViews = (list: ViewList | undefined, offline = false): boolean =>
  list?.data.length === 0 && (offline || list.from_device === true);

/** Whether the cached list has only the views that are stored on the device. */
export const areViewsFromDevice = (client: QueryClient, kind: TableViewKind): boolean =>
  client.getQueryData<ViewList>(viewListKey(kind))?.from_device === true;

export const listedViews = <Kind extends TableViewKind>(
  client: QueryClient,
  kind: Kind,
): readonly TableView<Kind>[] => client.getQueryData<ViewList<Kind>>(viewListKey(kind))?.data ?? [];

/** The projects that the listed views may belong to. */
export const listedProjects = (client: QueryClient, kind: TableViewKind): readonly PlaceProject[] =>
  client.getQueryData<ViewList>(viewListKey(kind))?.projects ?? [];

/** Shows a change of a view in the list. Only the keys in `view` are changed. */
export function putViewInList<Kind extends TableViewKind>(
  client: QueryClient,
  kind: Kind,
  view: Partial<TableView<Kind>> & { id: string },
): void {
  changeViews(client, kind, (views) =>
    views.map((held) => (held.id === view.id ? { ...held, ...view } : held)),
  );
}

/** Replaces the view in the list by the one in the response to a save. */
export function putSavedViewInList<Kind extends TableViewKind>(
  client: QueryClient,
  kind: Kind,
  view: TableView<Kind>,
): void {
  changeViews(client, kind, (views) =>
    views.map((held) => (held.id === view.id ? withHeldTemplateRating(held, view) : held)),
  );
}

/** Adds a new view at the end of the list, unless it is already there. */
export function addViewToList<Kind extends TableViewKind>(
  client: QueryClient,
  kind: Kind,
  view: TableView<Kind>,
): void {
  changeViews(client, kind, (views) => (views.some(({ id }) => id === view.id) ? views : [...views, view]));
}

export function dropViewFromList(client: QueryClient, kind: TableViewKind, id: string): void {
  changeViews(client, kind, (views) =>
    views.some((view) => view.id === id) ? views.filter((view) => view.id !== id) : views,
  );
}

/** The key of the templates for new views of this kind. */
export const viewTemplatesKey = (kind: TableViewKind) =>
  [...TEMPLATE_CARDS_ROOT, 'table-view', kind] as const;

/** Updates the person's rating of a template in all views that were created from it. */
export function putViewTemplateRating(
  client: QueryClient,
  kind: TableViewKind,
  listingId: string,
  rating: RatingAnswer,
): void {
  changeViews(client, kind, (views) =>
    views.map((view) =>
      view.template_source?.listing_id === listingId
        ? { ...view, template_source: { ...view.template_source, ...rating } }
        : view,
    ),
  );
}

/** Reorders the views with these `ids` among their own positions. All others stay where they are. */
export function placeViewsInList(client: QueryClient, kind: TableViewKind, ids: readonly string[]): void {
  changeViews(client, kind, (views) => {
    const byId = new Map(views.map((view) => [view.id, view]));
    const placed = ids.flatMap((id) => byId.get(id) ?? []);
    const moved = new Set(placed);
    return views.map((view) => (moved.has(view) ? placed.shift()! : view));
  });
}

function changeViews<Kind extends TableViewKind>(
  client: QueryClient,
  kind: Kind,
  change: (views: TableView<Kind>[]) => TableView<Kind>[],
): void {
  const key = viewListKey(kind);
  const list = client.getQueryData<ViewList<Kind>>(key);
  if (!list) return;
  const data = change(list.data);
  if (data !== list.data) client.setQueryData<ViewList<Kind>>(key, { ...list, data });
}

/** Views that have not changed keep their object, so that they are not drawn again. */
function withHeldViews(held: ViewList | undefined, next: ViewList): ViewList {
  if (!held) return next;
  const list = { ...next, data: [...withHeldRows(held.data, next.data)] };
  return holdsSameData(held, list) ? held : list;
}
