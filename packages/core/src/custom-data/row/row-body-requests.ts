import type { LoadedBody } from '../../document/loaded-body';
import type { SeedClaimAnswer } from '../../document/seed-claim';
import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { socketHeaders } from '../../http/socket-headers';
import { failureOf } from '../../http/request-failures';
import { throughView } from '../../table-view/through-view';
import type { ViewRef } from '../../table-view/view-ref';
import { rowBodyEndpoints } from './row-body-endpoints';

/** The log of a row's body as the site answers it: whole, or only what follows the updates that a device holds. */
export interface RowUpdateLogAnswer extends LoadedBody {
  /** Of the log's last update, null for an empty log. Without one the device can keep no copy. */
  lastId: number | null | undefined;
  /** The id that `updates` follow, or null when they are the whole log. */
  after: number | null;
}

/** The updates that a device holds: the id of the last one, and how many there are. */
export interface HeldUpdates {
  after: number;
  held: number;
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
      query: { ...keys, ...(held && { after: String(held.after), held: String(held.held) }) },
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

/** Has the site copy a picture from another host, and returns the address of the copy. */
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

/** Whether the reader may no longer see the body, so that the device must not keep it either. */
export const isRefusal = (error: unknown): boolean => [401, 403, 404].includes(failureOf(error)?.status ?? 0);

/** The updates of `extra` that the answered ones do not hold, in their order. */
export function leftOf(extra: readonly string[], answered: readonly string[]): string[] {
  const held = new Set(answered);
  return extra.filter((update) => !held.has(update));
}
