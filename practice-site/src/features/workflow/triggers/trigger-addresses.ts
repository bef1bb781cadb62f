import { textOf } from '@velmora/core/workflow/node-form/held-values';
import { fieldValuesIn } from '@velmora/core/workflow/node-form/field-places';
import { shownChoices } from '@velmora/core/workflow/node-form/choices/saved-choice';
import type { GraphNode } from '@velmora/core/workflow/graph/workflow-graph';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import type { SiteTables } from '../../../kit/feature';
import type { Site } from '../../../kit/site';
import { nodeTypeOf } from '../node-types/node-types';
import { FORM_TRIGGER, WEBHOOK_TRIGGER } from '../node-types/trigger-types';
import type { RunCall } from '../runs/node-work';
import type { WorkflowRow } from '../workflow-rows';

export const WEBHOOK_PATH = '/webhook';
export const WEBHOOK_TEST_PATH = '/webhook-test';
export const FORM_PATH = '/form';
export const FORM_TEST_PATH = '/form-test';
/**
 * A waiting run has an address of its own. It continues when another program calls this address, or when a person sends
 * the form that is shown there. Nothing but the random id of the run protects it.
 */
export const RESUME_PATHS: Record<RunCall, string> = { webhook: '/webhook-waiting', form: '/form-waiting' };

/** The values of a trigger as its form shows them. */
export function triggerValues({ type, parameters = {} }: GraphNode): Readonly<Record<string, unknown>> {
  const { fields = [] } = nodeTypeOf(type) ?? {};
  return shownChoices(fields, fieldValuesIn(fields, parameters ?? {}));
}

export const triggersOf = ({ graph }: Pick<WorkflowRow, 'graph'>, type: string): GraphNode[] =>
  (graph?.nodes ?? []).filter((node) => node.type === type && node.disabled !== true);

/** The last part of a trigger's address. */
export const triggerPath = (node: GraphNode): string =>
  textOf(triggerValues(node).path).trim() || textOf(node.id) || node.name;

export function webhooksOf({ address }: Site, row: WorkflowRow): WorkflowRecord['webhooks'] {
  return triggersOf(row, WEBHOOK_TRIGGER).map((node) => ({
    ...addressesOf(address, row, node, WEBHOOK_PATH, WEBHOOK_TEST_PATH),
    method: textOf(triggerValues(node).method),
  }));
}

export const formsOf = ({ address }: Site, row: WorkflowRow): WorkflowRecord['forms'] =>
  triggersOf(row, FORM_TRIGGER).map((node) => addressesOf(address, row, node, FORM_PATH, FORM_TEST_PATH));

function addressesOf(address: string, row: WorkflowRow, node: GraphNode, live: string, test: string) {
  const path = [row.id, triggerPath(node)].map(encodeURIComponent).join('/');
  return {
    id: triggerAddressId(row, node),
    node_name: node.name,
    live_url: `${address}${live}/${path}`,
    test_url: `${address}${test}/${path}`,
  };
}

export const triggerAddressId = ({ id }: WorkflowRow, node: GraphNode) => `${id}.${triggerPath(node)}`;

/** The trigger of a workflow that an address names. */
export function triggerAt({ workflows }: SiteTables, workflowId: string, path: string, type: string) {
  const workflow = workflows.find({ id: workflowId, deletedAt: null });
  const node = workflow && triggersOf(workflow, type).find((each) => triggerPath(each) === path);
  return node && { workflow, node };
}
