import { hashKey, type QueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { ViewList } from '@velmora/core/table-view/view-requests';
import { listedViews, viewListKey, viewListQuery } from './view-list';

/**
 * Resolves when the views of a kind are known. They are only read if they are not in the cache. Several callers wait
 * for the same read, and get the same failure.
 */
export async function ensureViewList<Kind extends TableViewKind>(
  client: QueryClient,
  http: HttpClient,
  kind: Kind,
): Promise<ViewList<Kind>> {
  const query = client.getQueryCache().find<ViewList<Kind>>({ queryKey: viewListKey(kind), exact: true });
  if (query?.state.fetchStatus === 'fetching' && query.promise) return query.promise;
  if (query?.state.data) return query.state.data;
  if (query?.state.error) throw query.state.error;
  return client.fetchQuery(viewListQuery(http, kind));
}

/**
 * Calls the listener with the new and the previous views whenever the list changes. Returns the function that stops it.
 */
export function watchViewList<Kind extends TableViewKind>(
  client: QueryClient,
  kind: Kind,
  listener: (views: readonly TableView<Kind>[], before: readonly TableView<Kind>[]) => void,
): () => void {
  const hash = hashKey(viewListKey(kind));
  const read = () => ({
    list: client.getQueryData<ViewList<Kind>>(viewListKey(kind)),
    views: listedViews(client, kind),
  });
  let held = read();
  return client.getQueryCache().subscribe(({ query }) => {
    if (query.queryHash !== hash) return;
    const before = held;
    const now = read();
    if (now.list === before.list) return;
    held = now;
    listener(now.views, before.views);
  });
}
