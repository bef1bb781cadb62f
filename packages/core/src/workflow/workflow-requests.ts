import { call } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import { isMissing } from '../http/request-failures';
import { holdsValues } from '../value/holds-values';
import type { WorkflowGraph } from './graph/workflow-graph';
import type { WorkflowList } from './list/workflow-list';
import type { NodeType } from './node-form/node-type';
import { workflowEndpoints } from './workflow-endpoints';
import type { WorkflowRecord } from './workflow-record';

export async function readWorkflow(http: HttpClient, id: string): Promise<WorkflowRecord> {
  return (await call(http, workflowEndpoints.read, { params: { id } })).data;
}

/** If no response to a change arrived, finds out whether the site has made it. */
const savedWorkflow = (http: HttpClient, id: string, changes: Partial<WorkflowRecord>) => async () => {
  const answer = await call(http, workflowEndpoints.read, { params: { id } });
  return holdsValues(answer.data, changes) ? answer : null;
};

export async function saveWorkflowGraph(
  http: HttpClient,
  id: string,
  body: { graph: WorkflowGraph; version: string; based_on: string[] },
): Promise<WorkflowRecord> {
  return (await call(http, workflowEndpoints.saveGraph, { params: { id }, body })).data;
}

export async function updateWorkflow(
  http: HttpClient,
  id: string,
  changes: { name: string },
): Promise<WorkflowRecord> {
  const look = savedWorkflow(http, id, changes);
  return (await call(http, workflowEndpoints.change, { params: { id }, body: changes, look })).data;
}

export async function setWorkflowActive(
  http: HttpClient,
  id: string,
  isActive: boolean,
): Promise<WorkflowRecord> {
  const body = { is_active: isActive };
  const look = savedWorkflow(http, id, body);
  return (await call(http, workflowEndpoints.switchActive, { params: { id }, body, look })).data;
}

export async function readNodeTypes(http: HttpClient): Promise<NodeType[]> {
  return (await call(http, workflowEndpoints.nodeTypes)).data;
}

export async function readWorkflows(http: HttpClient): Promise<WorkflowList> {
  const { data, projects } = await call(http, workflowEndpoints.list);
  return { rows: data, projects };
}

export async function createWorkflow(
  http: HttpClient,
  body: { name: string; graph?: WorkflowGraph; client_key: string },
): Promise<WorkflowRecord> {
  return (await call(http, workflowEndpoints.create, { body })).data;
}

export async function duplicateWorkflow(
  http: HttpClient,
  id: string,
  clientKey: string,
): Promise<WorkflowRecord> {
  const given = { params: { id }, body: { client_key: clientKey } };
  return (await call(http, workflowEndpoints.duplicate, given)).data;
}

/** Moves the workflow to the trash, where it can be restored. */
export function deleteWorkflow(http: HttpClient, id: string): Promise<void> {
  const look = () => isMissing(readWorkflow(http, id));
  return call(http, workflowEndpoints.remove, { params: { id }, look });
}
