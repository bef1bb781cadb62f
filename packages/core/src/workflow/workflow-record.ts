import * as v from 'valibot';
import { orAbsent, rowsOf } from '../http/endpoint';
import { isPlainRecord } from '../value/is-plain-record';
import { isWorkflowGraph } from './graph/read-graph';
import type { WorkflowGraph } from './graph/workflow-graph';

/** A graph travels as it stands: a schema of its fields would drop or reorder the keys that this program lacks. */
export const workflowGraphShape = v.custom<WorkflowGraph>(isWorkflowGraph, 'Expected a workflow graph');

const triggerAddress = { id: v.string(), node_name: v.string(), live_url: v.string(), test_url: v.string() };

/** What a workflow has of its own. Where it has nothing, that of its project holds. */
export const ownSettingsShape = v.object({
  /** An IANA name. */
  timezone: orAbsent(v.string()),
  error_workflow_id: orAbsent(v.string()),
  run_timeout_seconds: orAbsent(v.number()),
});
export type OwnWorkflowSettings = v.InferOutput<typeof ownSettingsShape>;

export const workflowChoicesShape = v.fallback(
  rowsOf(v.object({ value: v.string(), label: v.string() })),
  [],
);

export const workflowRecordShape = v.object({
  /** As it stands in the address of the workflow. */
  id: v.string(),
  name: v.string(),
  description: v.fallback(v.nullable(v.string()), null),
  is_active: v.boolean(),
  may_edit: v.fallback(v.boolean(), false),
  is_owner: v.fallback(v.boolean(), false),
  /** Whether the person may change the workflow settings of the project. */
  may_manage_settings: v.fallback(v.boolean(), false),
  graph: v.optional(v.nullable(workflowGraphShape), null),
  /** Another one with each save of the graph. */
  graph_version: orAbsent(v.string()),
  settings: v.fallback(ownSettingsShape, {}),
  /** The workflows that let this one start them. */
  error_workflow_choices: workflowChoicesShape,
  /** The longest run, in seconds, that the project allows. */
  project_run_limit: v.fallback(v.nullable(v.number()), null),
  /** Null for a private workflow. */
  project: v.fallback(v.nullable(v.object({ id: v.string() })), null),
  /** What Expressions read as `$vars`. */
  variables: v.fallback(v.custom<Readonly<Record<string, unknown>>>(isPlainRecord), {}),
  /** The address of the permission window, if the person may open it. */
  permissions: orAbsent(v.string()),
  webhooks: v.fallback(rowsOf(v.object({ ...triggerAddress, method: v.string() })), []),
  forms: v.fallback(rowsOf(v.object(triggerAddress)), []),
});

export type WorkflowRecord = v.InferOutput<typeof workflowRecordShape>;
