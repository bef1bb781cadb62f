import { DEFAULT_CARD_SORT_KEY } from '@velmora/core/board/cards/card-order';
import { readRowBatch } from '@velmora/core/custom-data/rows-list/rows-list-requests';
import type { RowsQuery, RowsScope } from '@velmora/core/custom-data/rows-list/rows-query';
import {
  drawnViewFiltersOf,
  viewFiltersWire,
} from '@velmora/core/custom-table/row-filter/drawn-view-filters';
import type { CurrentUser } from '@velmora/core/custom-table/row-filter/row-filter-basis';
import type { ViewFiltersWire } from '@velmora/core/custom-table/row-filter/row-filter-wire';
import { rowFilterOf } from '@velmora/core/custom-table/row-filter/shown-row-filter';
import { readTables } from '@velmora/core/custom-table/table/table-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { readViews } from '@velmora/core/table-view/view-requests';
import type { KeptRecord, KeptViewKind } from '../kept-views';
import { KeptViewNotListed, ROW_BATCH, type KeptViewRead, type KeptViewReader } from './create-kept-views';

export interface KeptViewReaderParts {
  /** Always asks the site, and never reads the copies of views on the device. */
  http: HttpClient;
  person: CurrentUser;
}

export const createDatasetViewReader = (parts: KeptViewReaderParts): KeptViewReader => ({
  read: async (viewId) => (await readViewAsItsScreenDoes(parts, 'dataset', viewId)).read,
});

export const createBoardViewReader = (parts: KeptViewReaderParts): KeptViewReader => ({
  read: async (viewId) => (await readViewAsItsScreenDoes(parts, 'board', viewId)).read,
});

/**
 * Reads a view like its own screen when it first opens: with the view's default filter, and without the settings that
 * the person has made on this device.
 */
export async function readViewAsItsScreenDoes(
  { http, person }: KeptViewReaderParts,
  kind: KeptViewKind,
  viewId: string,
): Promise<{ read: KeptViewRead; viewFilters: ViewFiltersWire | null }> {
  const site = rememberAnswers(http);

  const list = await readViews(site.http, kind);
  const viewList = site.lastAnswer();
  const view = list.data.find(({ id }) => id === viewId);
  const viewAsSent = recordOf(viewList.data, viewId);
  if (!view || !viewAsSent) throw new KeptViewNotListed(kind, viewId);

  const { data: tables } = await readTables(site.http);
  const tableAsSent = recordOf(site.lastAnswer().data, view.custom_table_id);
  const [drawn] = drawnViewFiltersOf([view], tables, person);
  if (!drawn || !tableAsSent) throw new KeptViewNotListed(kind, viewId);

  const viewFilters = viewFiltersWire({}, [drawn.basis]);
  const [scope, query] = rowsAskedOf(kind, viewId);
  const batch = await readRowBatch(site.http, 'rows', scope, {
    ...query,
    filter: kind === 'board' ? viewFilters : rowFilterOf({}, drawn.basis).wire,
  });
  const sentRows = recordsIn(site.lastAnswer().data);
  const rows = sentRows.slice(0, ROW_BATCH);
  const { rowCount } = batch;

  const read: KeptViewRead = {
    view: viewAsSent,
    table: tableAsSent,
    rows,
    rowCount: rowCount ?? rows.length,
    complete: batch.sentRows < ROW_BATCH || (rowCount !== null && rowCount <= rows.length),
    viewListInfo: {
      viewOrder: isPlainRecord(viewList.view_order) ? viewList.view_order : {},
      projects: recordsIn(viewList.projects),
    },
  };
  return { read, viewFilters };
}

/**
 * Requests the rows with their bodies, which are shown when a row is opened without a connection. A board's rows
 * always have them.
 */
function rowsAskedOf(kind: KeptViewKind, viewId: string): [RowsScope, RowsQuery] {
  if (kind === 'board')
    return [
      { board_views: [viewId] },
      { grid: 'board', order: { order_by: DEFAULT_CARD_SORT_KEY, order_direction: 'desc' } },
    ];
  const scope = kind === 'calendar' ? { calendar_views: [viewId] } : { dataset_view: viewId };
  return [scope, { grid: 'rows', withContent: true }];
}

/**
 * Returns a client that also remembers the last response in its original form. The copies are made from that, because
 * the parsed responses do not have the fields that this build does not know.
 */
export function rememberAnswers(http: HttpClient): { http: HttpClient; lastAnswer(): KeptRecord } {
  let last: unknown;
  return {
    http: {
      ...http,
      async json(...request) {
        last = await http.json(...request);
        return last;
      },
    },
    lastAnswer: () => (isPlainRecord(last) ? last : { data: last }),
  };
}

export const recordsIn = (value: unknown): KeptRecord[] =>
  Array.isArray(value) ? value.filter(isPlainRecord) : [];

const recordOf = (list: unknown, id: string): KeptRecord | undefined =>
  recordsIn(list).find((record) => String(record.id) === id);
