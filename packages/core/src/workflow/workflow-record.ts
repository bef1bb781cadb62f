import * as v from 'valibot';
import { idAsText, lenientOptional, rowsOf } from '../http/endpoint';
import { isPlainRecord } from '../value/is-plain-record';
import { isWorkflowGraph } from './graph/read-graph';
import type { WorkflowGraph } from './graph/workflow-graph';

/**
 * The graph is kept exactly as it was sent. A schema for its fields would remove or reorder keys that this program does
 * not know.
 */
export const workflowGraphShape = v.custom<WorkflowGraph>(isWorkflowGraph, 'Expected a workflow graph');

const triggerAddressEntries = {
  id: idAsText,
  node_name: v.string(),
  live_url: v.string(),
  test_url: v.string(),
};

/** The settings of a single workflow. If one is missing, that of its project applies. */
export const ownSettingsShape = v.object({
  /** An IANA name. */
  timezone: lenientOptional(v.string()),
  error_workflow_id: lenientOptional(idAsText),
  run_timeout_seconds: lenientOptional(v.number()),
});
export type OwnWorkflowSettings = v.InferOutput<typeof ownSettingsShape>;

export const workflowChoicesShape = v.fallback(
  rowsOf(v.object({ value: v.string(), label: v.string() })),
  [],
);

export const workflowRecordShape = v.object({
  /** The id, as in the address of the workflow. */
  id: idAsText,
  name: v.string(),
  description: v.fallback(v.nullable(v.string()), null),
  is_active: v.boolean(),
  may_edit: v.fallback(v.boolean(), false),
  /** Whether the person owns the workflow. The site may send the id of the owner instead. */
  is_owner: lenientOptional(v.boolean()),
  owner: lenientOptional(v.object({ id: idAsText })),
  /** Whether the person may change the workflow settings of the project. */
  may_manage_settings: v.fallback(v.boolean(), false),
  graph: v.optional(v.nullable(workflowGraphShape), null),
  settings: v.fallback(ownSettingsShape, {}),
  /** The workflows that this one may start after a failure. */
  error_workflow_choices: workflowChoicesShape,
  /** The longest time of a run that the project allows, in seconds. */
  project_run_limit: v.fallback(v.nullable(v.number()), null),
  /** Null for a private workflow. */
  project: v.fallback(v.nullable(v.object({ id: idAsText })), null),
  /** The value of `$vars` in expressions. */
  variables: v.fallback(v.custom<Readonly<Record<string, unknown>>>(isPlainRecord), {}),
  /** The address of the workflow's permissions. Missing for people who may not open them. */
  permissions: lenientOptional(v.string()),
  webhooks: v.fallback(rowsOf(v.object({ ...triggerAddressEntries, method: v.string() })), []),
  forms: v.fallback(rowsOf(v.object(triggerAddressEntries)), []),
});

export type WorkflowRecord = v.InferOutput<typeof workflowRecordShape>;

/** A private workflow that the site has not created yet. */
export const newWorkflowRecord = (id: string, name: string): WorkflowRecord =>
  v.parse(workflowRecordShape, { id, name, is_active: false, may_edit: true, is_owner: true });
