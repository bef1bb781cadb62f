import { call, type Endpoint } from '../http/endpoint';
import { lookInList } from '../http/find-new';
import { HttpError, type HttpClient } from '../http/http-client';
import { isMissing } from '../http/request-failures';
import { holdsValues } from '../value/holds-values';
import type { WorkflowGraph } from './graph/workflow-graph';
import type { WorkflowList } from './list/workflow-list';
import type { NodeType } from './node-form/node-type';
import { workflowEndpoints, type WorkflowListRow } from './workflow-endpoints';
import type { WorkflowRecord } from './workflow-record';
import { isSameText } from '../text/same-text';

export async function readWorkflow(http: HttpClient, id: string): Promise<WorkflowRecord> {
  return (await call(http, workflowEndpoints.read, { params: { id } })).data;
}

/** If no response to a change arrived, finds out whether the site has made it. */
const savedWorkflow = (http: HttpClient, id: string, changes: Partial<WorkflowRecord>) => async () => {
  const answer = await call(http, workflowEndpoints.read, { params: { id } });
  return holdsValues(answer.data, changes) ? answer : null;
};

/** A graph was not sent, because the site has a newer one. It ends the request like a refusal. */
export class SavedElsewhere extends HttpError {
  constructor() {
    super(409, 'Saved elsewhere');
  }
}

/**
 * Saves the graph. Before each try, `mayReplace` tells whether the graph that the site has by then may be overwritten. If
 * not, this rejects with `SavedElsewhere`.
 */
export async function saveWorkflowGraph(
  http: HttpClient,
  id: string,
  graph: WorkflowGraph,
  mayReplace: (newest: WorkflowGraph | null) => boolean,
): Promise<WorkflowRecord> {
  const body = async () => {
    if (!mayReplace((await readWorkflow(http, id)).graph)) throw new SavedElsewhere();
    return { graph };
  };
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
  body: { name: string; graph?: WorkflowGraph },
): Promise<WorkflowRecord> {
  const isNew = ({ name }: WorkflowListRow) => isSameText(name, body.name);
  const look = lookForPrivate(http, workflowEndpoints.create, isNew);
  return (await call(http, workflowEndpoints.create, { body, look })).data;
}

export async function duplicateWorkflow(
  http: HttpClient,
  { id, name }: Pick<WorkflowRecord, 'id' | 'name'>,
): Promise<WorkflowRecord> {
  // The site adds a word to the name, and may shorten it.
  const isCopy = (row: WorkflowListRow) => row.name.includes(name.slice(0, 10));
  const look = lookForPrivate(http, workflowEndpoints.duplicate, isCopy);
  return (await call(http, workflowEndpoints.duplicate, { params: { id }, look })).data;
}

/** A new workflow and a copy are private, and not active. */
const lookForPrivate = (http: HttpClient, create: Endpoint, isSent: (row: WorkflowListRow) => boolean) =>
  lookInList(create, {
    read: async () => (await readWorkflows(http)).rows,
    isSent: (row) => row.project === null && !row.is_active && isSent(row),
    answerOf: async ({ id }) => ({ data: await readWorkflow(http, id) }),
  });

/** Moves the workflow to the trash, where it can be restored. */
export function deleteWorkflow(http: HttpClient, id: string): Promise<void> {
  const look = () => isMissing(readWorkflow(http, id));
  return call(http, workflowEndpoints.remove, { params: { id }, look });
}
