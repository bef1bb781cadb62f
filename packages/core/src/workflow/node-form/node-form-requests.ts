import type * as v from 'valibot';
import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import type { TablePerson } from '../../custom-table/field-input/pick-endpoints';
import { call, type AnswerOf } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { nodeFormEndpoints, type WorkflowCredential } from './node-form-endpoints';
import type { FieldChoice } from './node-type';

export async function readWorkflowCredentials(
  http: HttpClient,
  workflowId: string,
): Promise<WorkflowCredential[]> {
  return (await call(http, nodeFormEndpoints.credentials, { params: { id: workflowId } })).data;
}

export async function readNewWorkflowCredentials(http: HttpClient): Promise<WorkflowCredential[]> {
  return (await call(http, nodeFormEndpoints.newWorkflowCredentials)).data;
}

/** The field for which options or columns are read. */
export interface FieldToRead {
  workflowId: string;
  nodeType: string;
  fieldKey: string;
  /** The values on which the options depend, and the text of a search. */
  parameters: Readonly<Record<string, unknown>>;
}

export async function readFieldOptions(http: HttpClient, field: FieldToRead): Promise<FieldChoice[]> {
  return (await call(http, nodeFormEndpoints.fieldOptions, inputFor(field))).data;
}

/** The columns of the table that the node fills. */
export async function readFieldColumns(http: HttpClient, field: FieldToRead): Promise<CustomTableField[]> {
  return (await call(http, nodeFormEndpoints.fieldColumns, inputFor(field))).data;
}

/**
 * Searches people of a table with the permissions of the workflow. The person who edits it may not have access to the
 * table.
 */
export async function searchWorkflowTablePeople(
  http: HttpClient,
  workflowId: string,
  tableId: string,
  words: string,
): Promise<TablePerson[]> {
  const given = { params: { id: workflowId, table: tableId }, query: { q: words } };
  return (await call(http, nodeFormEndpoints.tablePeople, given)).data;
}

/** The number of AI Agents that may use the tool that the trigger provides. */
export async function readAiToolUsage(http: HttpClient, workflowId: string, nodeId: string): Promise<number> {
  const given = { params: { id: workflowId }, query: { node_id: nodeId } };
  return (await call(http, nodeFormEndpoints.aiToolUsage, given)).data.count;
}

export type NodeInput = AnswerOf<typeof nodeFormEndpoints.nodeInput>['data'];

export async function readNodeInput(
  http: HttpClient,
  workflowId: string,
  nodeName: string,
  pinData: Readonly<Record<string, unknown>>,
): Promise<NodeInput> {
  const given = { params: { id: workflowId }, body: { node_name: nodeName, pin_data: pinData } };
  return (await call(http, nodeFormEndpoints.nodeInput, given)).data;
}

export type PreviewBody = v.InferInput<typeof nodeFormEndpoints.nodePreview.body>;
export type NodePreview = AnswerOf<typeof nodeFormEndpoints.nodePreview>['data'];

/** Calculates the expressions in a node's fields without running the node. */
export async function previewNode(
  http: HttpClient,
  workflowId: string,
  body: PreviewBody,
): Promise<NodePreview> {
  return (await call(http, nodeFormEndpoints.nodePreview, { params: { id: workflowId }, body })).data;
}

const inputFor = ({ workflowId, nodeType, fieldKey, parameters }: FieldToRead) => ({
  params: { id: workflowId },
  body: { node_type: nodeType, field: fieldKey, parameters },
});
