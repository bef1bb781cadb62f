import { call, type CallOptions } from '../../http/endpoint';
import { findNew, makeOnce, type MakeTries } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { failedInGap } from '../../http/request-failures';
import { createRetryPauses } from '../../http/retry-pauses';
import { readPermissions } from '../../permission/permission-requests';
import { throughView } from '../../table-view/through-view';
import type { TableViewKind } from '../../table-view/view-list-paths';
import type { ViewRef } from '../../table-view/view-ref';
import { siteTimers } from '../../time/site-time';
import { readRowBatch } from '../rows-list/rows-list-requests';
import type { RowsScope } from '../rows-list/rows-query';
import type { CustomDataRow } from './custom-data-row';
import { rowEndpoints } from './row-endpoints';
import { readRow } from './row-requests';

/** Other people may be creating rows at the same time, so more than the newest row is looked at. */
const ROWS_TO_ASK = 5;

/** `siteTimers` may be behind or ahead of the site by some seconds. */
const CLOCKS_DIFFER_MS = 10_000;

const SCOPES: Record<TableViewKind, (id: string) => RowsScope> = {
  board: (id) => ({ board_views: [id] }),
  calendar: (id) => ({ calendar_views: [id] }),
  dataset: (id) => ({ dataset_view: id }),
};

/**
 * Returns a function that creates a row. It can be called again after a failure: if only the response was lost, it returns
 * the row that the first call has created.
 */
export function createRowMaker(http: HttpClient) {
  const tries: MakeTries<CustomDataRow> = {};

  return async (
    tableId: string,
    view: ViewRef | null,
    { isPatient }: Pick<CallOptions, 'isPatient'> = {},
  ): Promise<CustomDataRow> => {
    const since = siteTimers.now() - CLOCKS_DIFFER_MS;
    const look = () => findCreatedRow(http, tableId, view, since);
    const pauses = createRetryPauses({ timers: http.timers, connection: http.connection, isPatient });
    for (;;) {
      try {
        return await makeOnce(
          tries,
          () =>
            throughView(view, (keys) =>
              call(http, rowEndpoints.create, {
                body: { custom_table_id: tableId, ...keys },
                look,
                isPatient,
              }),
            ),
          async (found) => found,
        );
      } catch (error) {
        // The look for the row of an earlier call does not wait for the connection by itself.
        if (!isPatient || !failedInGap(error) || !(await pauses.next())) throw error;
      }
    }
  };
}

/**
 * Finds the newest row of this person that was created `since` then and never changed. An older one without a title may be
 * full of data, such as one from an import. Rejects if nobody can tell.
 */
async function findCreatedRow(
  http: HttpClient,
  tableId: string,
  view: ViewRef | null,
  since: number,
): Promise<CustomDataRow | null> {
  if (!view) throw new Error('Without a view, the rows of a table cannot be listed.');
  const newestFirst = { order_by: 'created_at', order_direction: 'desc' } as const;
  const { rows } = await readRowBatch(http, 'rows', SCOPES[view.kind](view.id), { order: newestFirst });
  const untouched = rows.filter(
    ({ custom_table_id, title, created_at, updated_at }) =>
      custom_table_id === tableId &&
      !title &&
      created_at === updated_at &&
      Date.parse(created_at ?? '') >= since,
  );
  for (const row of untouched.slice(0, ROWS_TO_ASK)) {
    const isOwn = row.permissions !== null && (await readPermissions(http, row.permissions)).may_change_owner;
    if (isOwn && findNew(rowEndpoints.create, [row], [], () => true)) return readRow(http, row.id, view);
  }
  return null;
}
