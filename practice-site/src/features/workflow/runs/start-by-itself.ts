import type { RunMode } from '@velmora/core/workflow/run/run-status';
import { Refusal } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import { ERROR_TRIGGER, SCHEDULE_TRIGGER } from '../node-types/trigger-types';
import { nodeTypeOf } from '../node-types/node-types';
import type { WorkflowRow } from '../workflow-rows';
import type { EngineItem } from './engine-items';
import type { WorkflowRunRow } from './run-rows';

/** The node with which a workflow begins when another workflow starts it. */
export function entryOf({ graph }: Pick<WorkflowRow, 'graph'>, preferred: string) {
  const triggers = (graph?.nodes ?? []).filter(
    ({ type, disabled }) => disabled !== true && nodeTypeOf(type)?.group === 'trigger',
  );
  return (
    triggers.find(({ type }) => type === preferred) ??
    triggers.find(({ type }) => type !== ERROR_TRIGGER && type !== SCHEDULE_TRIGGER) ??
    triggers[0]
  );
}

/**
 * Starts a run that no person has requested, for example for a schedule or a webhook. Returns null if the graph lacks
 * that node, or if no runs are left in this hour.
 */
export function startByItself(
  site: Site,
  { id, graph }: WorkflowRow,
  nodeName: string,
  mode: RunMode,
  json: object,
): WorkflowRunRow | null {
  const node = graph?.nodes.find(({ name }) => name === nodeName);
  if (!graph || !node) return null;
  const startItems: EngineItem[] = [{ json }];
  const order = { workflowId: id, personId: null, graph, node, mode, startItems };
  try {
    return site.services.workflowRuns.start(order);
  } catch (error) {
    if (error instanceof Refusal) return null;
    throw error;
  }
}
