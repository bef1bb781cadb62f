/*
 * Gives a page one view making flow that stays the same across renders, built from the HTTP
 * client, the query cache and the shared list of tables.
 */
import { useQueryClient } from '@tanstack/react-query';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { useState } from 'react';
import { useTableList, useTableListReads } from '../../custom-table/use-table-list';
import { useHttpClient } from '../../http/http-client-context';
import { useLatest } from '../../shared/use-latest';
import { addViewToList, viewListKey } from '../view-list';
import { createViewMakeFlow, type ViewMakeParts, type ViewMakeFlow } from './view-make-flow';

/** The functions with which a page creates views. The lists of tables and views are shared by all pages. */
export function useViewMakeFlow<Kind extends TableViewKind>(
  kind: Kind,
  pickAlone: ViewMakeParts['pickAlone'],
): ViewMakeFlow<Kind> {
  const http = useHttpClient();
  const client = useQueryClient();
  const tables = useTableList();
  const reads = useTableListReads(tables);
  const latest = useLatest({ reads, pickAlone });
  // `kind`, `http`, `client` and `tables` are those of the first render. Only `reads` and
  // `pickAlone` are looked up through `latest` at each call.
  const [flow] = useState(() =>
    createViewMakeFlow({
      kind,
      http,
      reloadTables: () => latest.read().reads.reload(),
      // Joins a read of the list that is already running instead of restarting it, and rejects on
      // failure, which the query client would otherwise swallow.
      reloadViews: () =>
        client.refetchQueries(
          { queryKey: viewListKey(kind), exact: true },
          { cancelRefetch: false, throwOnError: true },
        ),
      putTable: (table) => tables.getState().put(table),
      addTable: (table) => tables.getState().add(table),
      addView: (view) => addViewToList(client, kind, view),
      pickAlone: (viewId) => latest.read().pickAlone(viewId),
    }),
  );
  return flow;
}
