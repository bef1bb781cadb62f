import { useQueryClient, type QueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { saveViewOrder } from '@velmora/core/table-view/view-requests';
import { useState } from 'react';
import { useHttpClient } from '../http/http-client-context';
import { listedViews, placeViewsInList } from './view-list';

export interface ViewOrderSaver {
  /** Shows the new order of one group at once. Rejects if it cannot be saved. */
  place(ids: string[]): Promise<void>;
}

/** Saves the order of the views in a sidebar after the person has dragged them. */
function createViewOrderSaver(
  queryClient: QueryClient,
  http: HttpClient,
  kind: TableViewKind,
): ViewOrderSaver {
  return {
    place(ids) {
      const shown = listedViews(queryClient, kind).map(({ id }) => id);
      const before = shown.filter((id) => ids.includes(id));
      placeViewsInList(queryClient, kind, ids);
      return saveViewOrder(http, kind, { before, changed: ids });
    },
  };
}

/** Creates one saver for each mounted sidebar. */
export function useViewOrderSaver(kind: TableViewKind): ViewOrderSaver {
  const queryClient = useQueryClient();
  const http = useHttpClient();
  const [saver] = useState(() => createViewOrderSaver(queryClient, http, kind));
  return saver;
}
