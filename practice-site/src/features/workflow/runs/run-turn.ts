import { isDeeperThan } from '@velmora/core/json/is-deeper-than';
import type { GraphNode } from '@velmora/core/workflow/graph/workflow-graph';
import { draftOf, STOP_WORKFLOW } from '@velmora/core/workflow/node-form/node-settings-rules';
import { RUN_EVENTS } from '@velmora/core/workflow/run/run-channel';
import type { SiteTables } from '../../../kit/feature';
import { Refusal } from '../../../kit/refusal';
import { DEEPEST_DATA } from '../graph-from-client';
import { nodeTypeOf } from '../node-types/node-types';
import { originsIn, runItemsOf, type ItemLists } from './engine-items';
import type { UnfinishedRun, Turn } from './unfinished-run';
import { outputOf, type RunTools } from './node-output';
import { NodeFailure, withOrigins } from './node-work';
import { RunCancelled } from './let-run-wait';
import { turnRecordOf, type RunTurnRow } from './run-rows';
import { LOOP } from './runners/flow-runners';
import { outputsOfTurn, nameIn } from './stored-outputs';
import { tellRun } from './tell-run';

const MOST_KEPT_ITEMS = 1000;
/** The limit for all passes of a run together. */
const MOST_KEPT_CHARACTERS = 50_000_000;
/** The real broadcaster may drop a larger event, so none is sent. A window then reads the items by a request. */
const LARGEST_ITEMS_EVENT = 50_000;

/** Runs a node once. Returns what it gave out, or the reason why the run cannot go on. */
export async function runTurn(
  tools: RunTools,
  run: UnfinishedRun,
  { node, inputs, before }: Turn,
): Promise<ItemLists | { error: string }> {
  const { site } = tools;
  const { tables, time } = site;
  const settings = draftOf(node);
  const type = nodeTypeOf(node.type);
  const runIndex = tables.workflowRunTurns.where({ runId: run.id, nodeName: node.name }).length;
  const startedAt = time();
  const turn = tables.workflowRunTurns.add({
    runId: run.id,
    nodeName: node.name,
    nodeType: node.type,
    runIndex,
    runOrder: run.turnCount++,
    status: 'running',
    tryCount: 1,
    isCarriedOver: false,
    startedAt,
    finishedAt: null,
    error: null,
    inputItems: runItemsOf(inputs).slice(0, MOST_KEPT_ITEMS),
    outputItems: [],
    outputCount: 0,
  });
  tellRun(site, run.id, RUN_EVENTS.nodeStarted, turnRecordOf(turn));

  const finish = (change: Partial<RunTurnRow>, outputs: ItemLists) => {
    const given = runItemsOf(outputs);
    const items = given.slice(0, MOST_KEPT_ITEMS);
    const told = { node_id: turn.id, items };
    const { length } = JSON.stringify(told);
    run.keptCharacters += length;
    const outputItems = run.keptCharacters > MOST_KEPT_CHARACTERS ? [] : items;
    const originOf = originsIn(run.outputs);
    const outputOrigins = outputs
      .flat()
      .slice(0, outputItems.length)
      .map((item) => originOf(item) ?? null);
    const kept = { outputItems, outputOrigins, outputCount: given.length, finishedAt: time() };
    const ended = tables.workflowRunTurns.patch(turn.id, { ...change, ...kept })!;
    if (length < LARGEST_ITEMS_EVENT) tellRun(site, run.id, RUN_EVENTS.nodeItems, told);
    tellRun(site, run.id, RUN_EVENTS.node, turnRecordOf(ended));
    return outputs;
  };

  if (settings.disabled) {
    return finish({ status: 'skipped' }, [withOrigins(inputs.flat())]);
  }
  const worked = turnOfRetriedRun(tables, run, node, runIndex);
  if (worked) {
    const outputOf = (nameThen: string) =>
      run.outputs.get(nameIn(run.order.graph, nameThen, run.order.retried!.graph) ?? '');
    return finish({ status: 'success', isCarriedOver: true }, outputsOfTurn(worked, outputOf));
  }
  const tries = settings.retryOnFail && !type?.neverRetries ? settings.maxTries : 1;
  for (let tryCount = 1; ; tryCount += 1) {
    try {
      const outputs = await outputOf(tools, run, { node, inputs, before }, turn);
      const given = outputs.map((items) => items.map(({ json }) => json));
      if (isDeeperThan(DEEPEST_DATA, given)) throw new NodeFailure('輸出的資料包了太多層。');
      const [first = [], ...others] = outputs;
      const addsItem = settings.alwaysOutputData && first.length === 0;
      return finish({ status: 'success', tryCount }, addsItem ? [[{ json: {} }], ...others] : outputs);
    } catch (fault) {
      if (fault instanceof RunCancelled) return finish({ status: 'cancelled', tryCount }, []);
      if (!(fault instanceof NodeFailure || fault instanceof Refusal)) throw fault;
      if (tryCount < tries && !run.cancel.signal.aborted) {
        await site.pause(settings.waitBetweenTries);
        continue;
      }
      const error = fault.message;
      const failed = { status: 'failed', tryCount, error } as const;
      if (settings.onError === STOP_WORKFLOW) {
        finish(failed, []);
        return { error: `「${node.name}」：${error}` };
      }
      run.warning = `「${node.name}」失敗，工作流照它的設定繼續執行。`;
      const told = [{ json: { error }, from: inputs.flat()[0] }];
      // The output for errors comes after those of the node's type.
      const ownOutputs = settings.onError === 'continueErrorOutput' ? (type?.outputs ?? [{}]) : [];
      return finish(failed, [...ownOutputs.map(() => []), told]);
    }
  }
}

/**
 * If this run is a retry, returns the same pass of the retried run if it succeeded there, so that the node need not run
 * again. A node that is run alone always runs again.
 */
function turnOfRetriedRun(
  { workflowRunTurns }: SiteTables,
  { order: { graph, retried, mode } }: UnfinishedRun,
  { name, type }: GraphNode,
  runIndex: number,
): RunTurnRow | undefined {
  // A loop keeps its batches in memory, so it has to run again. That does no harm.
  if (!retried || mode === 'node' || type === LOOP) return undefined;
  const nodeName = nameIn(retried.graph, name, graph);
  return nodeName === undefined
    ? undefined
    : workflowRunTurns.find({ runId: retried.id, nodeName, runIndex, status: 'success' });
}
