/*
 * Produces what one pass of a node gives out. Pinned items settle it at once in a manual run;
 * otherwise the runner for the node's type is looked up and handed a `NodeWork`. That object ties
 * the runner to this run and turn: its functions evaluate parameters, run code, wait and keep
 * files on their behalf.
 */
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { ownValue } from '@velmora/core/value/own-value';
import { shownChoices } from '@velmora/core/workflow/node-form/choices/saved-choice';
import { fieldValuesIn } from '@velmora/core/workflow/node-form/field-places';
import { draftOf } from '@velmora/core/workflow/node-form/node-settings-rules';
import type { Site } from '../../../kit/site';
import { RUN_WORKFLOW } from '../node-types/flow-types';
import { nodeTypeOf } from '../node-types/node-types';
import type { Sandbox } from '../sandbox/create-sandbox';
import { workOut } from '../sandbox/expressions';
import { outputsOfPin, scopeOf, type ItemLists } from './engine-items';
import { expressionNames } from './expression-names';
import type { UnfinishedRun, Turn } from './unfinished-run';
import { NodeFailure, type NodeRunner, type NodeWork, type RunWait, type Values } from './node-work';
import { keepRunFile } from './run-files';
import type { RunTurnRow } from './run-rows';
import { ACTION_RUNNERS } from './runners/action-runners';
import { FLOW_RUNNERS } from './runners/flow-runners';
import { runSubWorkflow } from './runners/sub-workflow-runner';
import { TRIGGER_RUNNERS } from './runners/trigger-runners';

/** What every run of the site shares. */
export interface RunTools {
  site: Site;
  sandbox: Sandbox;
  waitFor<Value>(run: UnfinishedRun, turnId: string, wait: RunWait<Value>): Promise<Value>;
}

/** The runner of each node type. `runSubWorkflow` is missing, because it needs the depth of the run. */
const NODE_RUNNERS: Readonly<Record<string, NodeRunner>> = {
  ...TRIGGER_RUNNERS,
  ...FLOW_RUNNERS,
  ...ACTION_RUNNERS,
};

/**
 * In milliseconds, so a code task gets ten seconds.
 */
const CODE_LIMIT_MS = 10_000;

/** Returns the output of a node for one pass: that of its runner, or in a manual run its pinned items. */
export function outputOf(
  { site, sandbox, waitFor }: RunTools,
  run: UnfinishedRun,
  { node, inputs, before }: Turn,
  turn: RunTurnRow,
): Promise<ItemLists> | ItemLists {
  const { tables } = site;
  const { order } = run;
  const pin = order.mode === 'manual' ? ownValue(order.graph.pinData, node.name) : undefined;
  // Compared with undefined, so a pin that holds no items still replaces the runner.
  if (pin !== undefined) return outputsOfPin(pin);
  // A run without a recorded depth counts as depth 0.
  const runNode =
    node.type === RUN_WORKFLOW ? runSubWorkflow(order.depth ?? 0) : ownValue(NODE_RUNNERS, node.type);
  if (!runNode) throw new NodeFailure(`這個網站不認識「${node.type}」這種節點。`);

  // `executeOnce` keeps the first item of each input, not one overall: inputs [[a, b], [c]] become
  // [[a], [c]], and `taken` is [a, c].
  const takenInputs = draftOf(node).executeOnce ? inputs.map((items) => items.slice(0, 1)) : inputs;
  const taken = takenInputs.flat();
  const workflow = tables.workflows.get(order.workflowId)!;
  const { fields = [] } = nodeTypeOf(node.type) ?? {};
  /** The values as the node's form shows them. */
  const asShown = (values: unknown): Values =>
    shownChoices(fields, fieldValuesIn(fields, isPlainRecord(values) ? values : {}));
  // Built anew for each evaluation, so a node that has waited sees the present time and not that
  // of the start of its pass.
  const scope = () => {
    const { id } = run;
    const names = { id, mode: order.mode, before, index: turn.runIndex };
    return scopeOf(expressionNames(site, workflow, names), taken, run.outputs);
  };
  // Evaluates the same raw parameters once per item index: a count of 3 gives items 0, 1 and 2. A
  // single failing Expression fails the whole node.
  const workedOut = async (count: number) => {
    const given = Array.from({ length: count }, (_, item) => ({ value: node.parameters, item }));
    return (await workOut(sandbox, scope(), given)).map((result) => {
      if ('error' in result) throw new NodeFailure(result.error);
      return asShown(result.value);
    });
  };
  // Kept on the run under the node's name, so a later pass of the same node, as in a loop, finds
  // the same map.
  const memory = run.memories.get(node.name) ?? new Map<string, unknown>();
  run.memories.set(node.name, memory);
  const nodeWork: NodeWork = {
    site,
    workflow,
    nodeName: node.name,
    items: taken,
    inputs: takenInputs,
    startItems: order.startItems ?? null,
    parameters: asShown(node.parameters),
    workedOut: () => workedOut(taken.length),
    // Asks for item 0 even if the node took no items, so there is one result to return.
    workedOutOnce: async () => (await workedOut(1))[0]!,
    async runCode(code) {
      // The async function lets the code use `return` and `await`. The line breaks keep a closing
      // `//` comment in the code from swallowing the end of the wrapper.
      const task = { item: 0, code: `(async () => {\n${code}\n})()` };
      const [result] = await sandbox.run(scope(), [task], CODE_LIMIT_MS);
      if ('error' in result!) throw new NodeFailure(result.error);
      return result!.value;
    },
    waitFor: (wait) => waitFor(run, turn.id, wait),
    memory,
    keepFile: (content, about) => keepRunFile(site, run.id, content, about),
    assignTo: (conversationId) => void tables.workflowRunTurns.patch(turn.id, { conversationId }),
  };
  return runNode(nodeWork);
}
