import type { LoadedBody } from '../../document/loaded-body';
import type { SeedClaimAnswer } from '../../document/seed-claim';
import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { socketHeaders } from '../../http/socket-headers';
import { failureOf } from '../../http/request-failures';
import { throughView } from '../../table-view/through-view';
import type { ViewRef } from '../../table-view/view-ref';
import { rowBodyEndpoints } from './row-body-endpoints';

/** The log of a row's body: all updates, or only those that the device does not have. */
export interface RowUpdateLogAnswer extends LoadedBody {
  /**
   * The id of the last update in the log. Null if the log is empty. If it is undefined, the device cannot store a copy.
   */
  lastId: number | null | undefined;
  /** The id of the update before the first one in `updates`. Null if `updates` is the whole log. */
  after: number | null;
}

/** The updates that the device has: the id of the last one, and their number. */
export interface HeldUpdates {
  after: number;
  count: number;
}

type View = ViewRef | null;

export async function readRowUpdates(
  http: HttpClient,
  id: string,
  view: View,
  held?: HeldUpdates,
): Promise<RowUpdateLogAnswer> {
  const { data, last_id, after, ...rest } = await throughView(view, (keys) =>
    call(http, rowBodyEndpoints.readUpdates, {
      params: { id },
      query: { ...keys, ...(held && { after: String(held.after), held: String(held.count) }) },
    }),
  );
  return { ...rest, updates: data, lastId: last_id, after: after ?? null };
}

export const sendRowUpdate = (
  http: HttpClient,
  id: string,
  payload: string,
  socketId: string | undefined,
  view: View,
): Promise<void> =>
  throughView(view, (keys) =>
    call(http, rowBodyEndpoints.sendUpdate, {
      params: { id },
      body: { payload, ...keys },
      ...socketHeaders(socketId),
    }),
  );

export const claimRowSeed = (http: HttpClient, id: string, view: View): Promise<SeedClaimAnswer> =>
  throughView(view, (body) => call(http, rowBodyEndpoints.claimSeed, { params: { id }, body }));

/** Lets the site copy a picture from another host. Returns the address of the copy. */
export const importRowPicture = async (http: HttpClient, id: string, url: string, view: View) =>
  (
    await throughView(view, (keys) =>
      call(http, rowBodyEndpoints.importPicture, { params: { id }, body: { url, ...keys } }),
    )
  ).url;

export const importRowFile = (http: HttpClient, id: string, url: string, view: View) =>
  throughView(view, (keys) =>
    call(http, rowBodyEndpoints.importFile, { params: { id }, body: { url, ...keys } }),
  );

export const readRowBookmark = (http: HttpClient, id: string, url: string, view: View) =>
  throughView(view, (keys) =>
    call(http, rowBodyEndpoints.readBookmark, { params: { id }, query: { url, ...keys } }),
  );

/** Whether the person may no longer see the body. The copy on the device must then be deleted. */
export const isRefusal = (error: unknown): boolean => [401, 403, 404].includes(failureOf(error)?.status ?? 0);

/** The updates in `updates` that are not in `others`, in their order. */
export function updatesNotIn(updates: readonly string[], others: readonly string[]): string[] {
  const known = new Set(others);
  return updates.filter((update) => !known.has(update));
}
