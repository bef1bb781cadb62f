import * as v from 'valibot';
import { addressOf, callAt, endpoint, rowsOf } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import { throughView } from '../table-view/through-view';
import { viewKeyEntries, type ViewKeys, type ViewRef } from '../table-view/view-ref';
import {
  historyRecordShape,
  restoreAnswerShape,
  wholeRecordShape,
  type HistoryRecord,
  type RestoreAnswer,
  type WholeHistoryRecord,
} from './history-record';

const viewKeysShape = v.optional(v.object(viewKeyEntries));

/** Every item with a 版本紀錄 has these three requests below its own path. */
export const historyEndpointsUnder = <Base extends string>(base: Base) => ({
  list: endpoint({
    method: 'GET',
    path: `${base}/history` as const,
    answer: v.object({ data: rowsOf(historyRecordShape) }),
  }),
  record: endpoint({
    method: 'GET',
    path: `${base}/history/:record` as const,
    answer: v.object({ data: wholeRecordShape }),
  }),
  restore: endpoint({
    method: 'POST',
    path: `${base}/history/:record/restore` as const,
    body: viewKeysShape,
    whenLost: 'again',
    does: 'act',
    answer: restoreAnswerShape,
  }),
});

const { list, record, restore } = historyEndpointsUnder('');

/**
 * The records without their content, the newest first. Only requests for a table row name a view, which is the one in
 * which the row is open.
 */
export const readHistory = async (
  http: HttpClient,
  basePath: string,
  through: ViewRef | null = null,
): Promise<HistoryRecord[]> =>
  (await throughView(through, (keys) => callAt(http, list, withKeys(basePath + list.path, keys)))).data;

export async function readHistoryRecord(
  http: HttpClient,
  basePath: string,
  id: string,
  through: ViewRef | null = null,
): Promise<WholeHistoryRecord> {
  const path = basePath + addressOf(record, { params: { record: id } });
  return (await throughView(through, (keys) => callAt(http, record, withKeys(path, keys)))).data;
}

export function restoreHistory(
  http: HttpClient,
  basePath: string,
  id: string,
  through: ViewRef | null = null,
): Promise<RestoreAnswer> {
  const path = basePath + addressOf(restore, { params: { record: id } });
  return throughView(through, (body) => callAt(http, restore, path, { body }));
}

const withKeys = (path: string, keys: ViewKeys): string => {
  const query = String(new URLSearchParams(keys));
  return query ? `${path}?${query}` : path;
};

export type HistoryRequests = ReturnType<typeof historyRequestsOver>;

/** `through` returns the view in which a table row is open. It is called for each request. */
export const historyRequestsOver = (http: HttpClient, through: () => ViewRef | null = () => null) => ({
  list: (basePath: string) => readHistory(http, basePath, through()),
  record: (basePath: string, id: string) => readHistoryRecord(http, basePath, id, through()),
  restore: (basePath: string, id: string) => restoreHistory(http, basePath, id, through()),
});
