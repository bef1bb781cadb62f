import * as v from 'valibot';
import { addressOf, callAt, endpoint, rowsOf } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import {
  historyRecordShape,
  restoreAnswerShape,
  wholeRecordShape,
  type HistoryRecord,
  type RestoreAnswer,
  type WholeHistoryRecord,
} from './history-record';

/** Keys that a kind adds to each request: a read's query, and the restore's body. */
export type HistoryQuery = Record<string, string | number | boolean>;

const extraKeys = v.optional(v.record(v.string(), v.unknown()));

/** The same three requests stand under the path of every thing that keeps a 版本紀錄. */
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
    body: extraKeys,
    whenLost: 'again',
    does: 'set',
    answer: restoreAnswerShape,
  }),
});

const { list, record, restore } = historyEndpointsUnder('');

/** Newest first, without content. */
export async function readHistory(
  http: HttpClient,
  basePath: string,
  query?: HistoryQuery,
): Promise<HistoryRecord[]> {
  return (await callAt(http, list, withQuery(basePath + list.path, query))).data;
}

export async function readHistoryRecord(
  http: HttpClient,
  basePath: string,
  id: string,
  query?: HistoryQuery,
): Promise<WholeHistoryRecord> {
  const path = basePath + addressOf(record, { params: { record: id } });
  return (await callAt(http, record, withQuery(path, query))).data;
}

export async function restoreHistory(
  http: HttpClient,
  basePath: string,
  id: string,
  query?: HistoryQuery,
): Promise<RestoreAnswer> {
  return callAt(http, restore, basePath + addressOf(restore, { params: { record: id } }), { body: query });
}

export function withQuery(path: string, query: HistoryQuery = {}): string {
  const pairs = Object.entries(query).map(([key, value]) => [key, String(value)]);
  return pairs.length === 0 ? path : `${path}?${new URLSearchParams(pairs)}`;
}

export type HistoryRequests = ReturnType<typeof historyRequestsOver>;

/** `query` is asked each time a request is sent. */
export const historyRequestsOver = (http: HttpClient, query?: () => HistoryQuery | undefined) => ({
  list: (basePath: string) => readHistory(http, basePath, query?.()),
  record: (basePath: string, id: string) => readHistoryRecord(http, basePath, id, query?.()),
  restore: (basePath: string, id: string) => restoreHistory(http, basePath, id, query?.()),
});
