/*
 * Turns the events of the whole query cache into reports about one kind's list, by comparing the
 * list object at each event with the one held from before.
 */
import { hashKey, type QueryClient } from '@tanstack/react-query';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { ViewList } from '@velmora/core/table-view/view-requests';
import { listedViews, viewListKey } from './view-list';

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
    // A query also sends events when only its state changes, such as the start of a fetch.
    if (now.list === before.list) return;
    // Set before the listener runs, so that a change made by the listener is compared with this
    // list.
    held = now;
    listener(now.views, before.views);
  });
}
