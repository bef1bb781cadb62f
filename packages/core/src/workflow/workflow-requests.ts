import { call } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import { workflowEndpoints } from './workflow-endpoints';

/** Moves the workflow to the trash, from which the workflow app can restore it. */
export function deleteWorkflow(http: HttpClient, id: string): Promise<void> {
  return call(http, workflowEndpoints.remove, { params: { id } });
}
