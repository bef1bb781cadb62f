/*
 * Sends the requests for exporting and importing a table. An import takes two steps: the check
 * uploads the file and returns an import id, and the start sends that id with the chosen settings,
 * without the file. The list of runs is read on its own, and the start also uses it to look for a
 * new run.
 */
import { call } from '../../http/endpoint';
import { lookSince } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { throughView } from '../../table-view/through-view';
import type { ViewRef } from '../../table-view/view-ref';
import {
  transferEndpoints,
  type ImportFacts,
  type ImportRun,
  type ImportSettings,
  type TransferInfo,
} from './transfer-endpoints';

export const readTransferInfo = (
  http: HttpClient,
  tableId: string,
  view: ViewRef | null,
): Promise<TransferInfo> =>
  throughView(view, (query) => call(http, transferEndpoints.info, { params: { id: tableId }, query }));

/**
 * Unlike the transfer info, which takes the keys of the view in its query, the export carries them
 * in its body.
 */
export const exportTable = async (
  http: HttpClient,
  tableId: string,
  view: ViewRef | null,
  people: 'email' | 'name',
): Promise<string> =>
  (
    await throughView(view, (keys) =>
      call(http, transferEndpoints.export, { params: { id: tableId }, body: { people, ...keys } }),
    )
  ).url;

/** The request names the view, so that the notification about the end of the import can open it. */
export const checkImport = (
  http: HttpClient,
  tableId: string,
  view: ViewRef | null,
  file: Blob,
): Promise<ImportFacts> =>
  throughView(view, (keys) =>
    call(http, transferEndpoints.check, { params: { id: tableId }, form: { file, ...keys } }),
  );

export async function startImport(
  http: HttpClient,
  tableId: string,
  importId: string,
  settings: ImportSettings,
): Promise<void> {
  // A run in the answer has no id, so its creation time is what tells it from the others.
  const readTimes = async () => (await readImportRuns(http, tableId)).map((run) => run.created_at);
  // The start returns no data, so the look compares lists of times: with [A] before and [B, A]
  // now, B shows that a run has been added.
  await call(http, transferEndpoints.start, {
    params: { id: tableId },
    body: { import_id: importId, ...settings },
    look: lookSince(readTimes, async (before) => (await readTimes()).some((time) => !before.includes(time))),
  });
}

export const readImportRuns = async (http: HttpClient, tableId: string): Promise<ImportRun[]> =>
  (await call(http, transferEndpoints.runs, { params: { id: tableId } })).data;
