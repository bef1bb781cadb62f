import { call } from '../../http/endpoint';
import { serverMessage } from '../../http/failure-lines';
import type { HttpClient } from '../../http/http-client';
import { failureOf } from '../../http/request-failures';
import {
  startBulkChangeEndpoint,
  type BulkSelectionBody,
  type BulkSettings,
  type BulkStep,
  type StartedBulkChange,
} from './bulk-change-endpoint';

/** The site refused to start the change. The message is meant for the person. */
export class BulkChangeRefused extends Error {
  override readonly name = 'BulkChangeRefused';
}

export async function startBulkChange(
  http: HttpClient,
  datasetViewId: string,
  step: BulkStep,
  selection: BulkSelectionBody,
  settings: BulkSettings,
  /** Finds the change if it was started although no response came. */
  look: () => Promise<StartedBulkChange | null>,
): Promise<StartedBulkChange> {
  try {
    return await call(http, startBulkChangeEndpoint, {
      params: { id: datasetViewId },
      body: { step, ...selection, ...settings },
      look,
    });
  } catch (error) {
    const line = failureOf(error)?.status === 422 && serverMessage(error, '');
    throw line ? new BulkChangeRefused(line, { cause: error }) : error;
  }
}
