import { WORKFLOW_KIND } from '@velmora/core/permission/grantee-kinds';
import { feedersOf } from '@velmora/core/workflow/graph/graph-parents';
import { draftOf } from '@velmora/core/workflow/node-form/node-settings-rules';
import { RUN_EVENTS } from '@velmora/core/workflow/run/run-channel';
import type { RunStatus } from '@velmora/core/workflow/run/run-status';
import { isAbort } from '../../../kit/background';
import type { Site } from '../../../kit/site';
import { createSandbox, type Sandbox } from '../sandbox/create-sandbox';
import { limitOf } from '../settings/project-settings';
import type { ItemLists } from './engine-items';
import { startErrorWorkflow } from './error-workflow';
import { newUnfinishedRun, type UnfinishedRun, type Turn, type RunOrder } from './unfinished-run';
import { createGraphWalk } from './graph-walk';
import type { RunTools } from './node-output';
import type { RunCall } from './node-work';
import { NO_LONGER_WAITS, letRunWait } from './let-run-wait';
import { runTurn } from './run-turn';
import type { WorkflowRunRow } from './run-rows';
import { createRunLimits } from './run-limits';
import { LOOP } from './runners/flow-runners';
import { inputsFrom, outputsBefore } from './stored-outputs';
import { tellRun } from './tell-run';

export interface WorkflowRuns {
  sandbox: Sandbox;
  /** Returns at once. Throws a refusal if no runs are left in this hour. */
  start(order: RunOrder): WorkflowRunRow;
  /** Settles when the run has ended or waits. */
  endedOrWaiting(runId: string): Promise<void>;
  ended(runId: string): Promise<void>;
  /** Ends the run after the node that is running now, or at once if the run is queued or waiting. */
  cancel(runId: string): void;
  /** Marks the runs as failed that were interrupted when the site last stopped. */
  failInterruptedRuns(): void;
  /** Gives a waiting run the request for which it waits. Returns false if it does not wait for one of this kind. */
  answerCall(runId: string, call: RunCall, answer: unknown): boolean;
}

/** A run fails when its nodes have run this often in total, because they may lead in a circle. */
const MOST_TURNS = 5000;
const CUT_BY_RESTART = '網站重新啟動，這次執行中斷了。';

/** Starts and runs workflows. It stores everything before it sends it to the run's channel. */
export function createWorkflowRuns(site: Site): WorkflowRuns {
  const { tables, time } = site;
  const unfinished = new Map<string, UnfinishedRun>();
  const limits = createRunLimits(site, unfinished);
  const tools: RunTools = {
    site,
    sandbox: createSandbox(site),
    waitFor(run, turnId, wait) {
      const waited = letRunWait(site, run, turnId, wait);
      limits.beginQueued();
      return waited;
    },
  };
  // This cannot wait for the feature's `start`, because the seeds run before it and already need the rights of
  // workflows.
  site.services.executors.offer(WORKFLOW_KIND, () =>
    tables.workflows
      .where({ deletedAt: null })
      .map(({ id, name, ownerId, projectId = null }) => ({ id, name, ownerId, projectId })),
  );

  const end = (run: UnfinishedRun, status: RunStatus, error: string | null = null) => {
    const ended = { status, error, warning: run.warning, finishedAt: time(), ...NO_LONGER_WAITS };
    const row = tables.workflowRuns.patch(run.id, ended)!;
    unfinished.delete(run.id);
    tellRun(site, run.id, RUN_EVENTS.finished, { status, error });
    for (const signal of [run.begun, run.endedOrWaiting, run.ended]) signal.resolve();
    limits.beginQueued();
    if (status === 'failed') startErrorWorkflow(site, row);
  };

  const work = async (run: UnfinishedRun, first: Turn) => {
    const { graph, mode, workflowId } = run.order;
    const walk = createGraphWalk(graph, first);
    const { settings } = tables.workflows.get(workflowId)!;
    const seconds = settings?.run_timeout_seconds ?? limitOf(tables, run.place, 'run_timeout_seconds');
    const turnCap = limitOf(tables, run.place, 'node_turn_cap');
    const next = (): Turn | undefined => {
      const turn = walk.next();
      if (turn) return turn;
      // If the last batch of a loop returned nothing, the next batch begins.
      const loop = graph.nodes.find(({ name }) => run.memories.get(name)?.has(LOOP));
      return loop && { node: loop, inputs: [[]], before: loop.name };
    };

    for (let turn = next(); turn; turn = next()) {
      const { node } = turn;
      const turnsMade = tables.workflowRunTurns.where({ runId: run.id, nodeName: node.name }).length;
      if (run.turnCount >= MOST_TURNS || turnsMade >= Math.min(draftOf(node).turnCap ?? Infinity, turnCap))
        return end(run, 'failed', `「${node.name}」執行的次數超過上限。`);

      const since = site.now();
      const outputs = await runTurn(tools, run, turn);
      run.workedMs += site.now() - since;
      // Somebody who has stopped the run wants neither a retry nor the workflow for failures.
      if (run.cancel.signal.aborted) return end(run, 'cancelled');
      if ('error' in outputs) return end(run, 'failed', outputs.error);
      if (run.workedMs > seconds * 1000) return end(run, 'failed', `執行超過了 ${seconds} 秒的上限。`);
      run.outputs.set(node.name, outputs);
      if (mode === 'node') break;
      walk.send(node, outputs);
    }
    end(run, 'success');
  };

  /** The input of the first node. If it is run alone and no node before it has an output, it gets an empty item. */
  const firstTurn = ({ order: { graph, node, mode }, outputs }: UnfinishedRun): Turn => ({
    node,
    inputs: mode === 'node' && outputs.size === 0 ? [[{ json: {} }]] : inputsFrom(graph, node.name, outputs),
    before: feedersOf(graph).get(node.name)?.[0]?.from ?? '',
  });

  return {
    sandbox: tools.sandbox,
    start(order) {
      const { workflowId, personId, graph, node, mode } = order;
      const { projectId: place = null, ownerId } = tables.workflows.get(workflowId)!;
      limits.requireRunLeftThisHour({ projectId: place, ownerId });

      const isQueued = mode !== 'node' && mode !== 'sub_workflow' && !limits.hasRoom(place);
      const row = tables.workflowRuns.add({
        workflowId,
        personId,
        status: isQueued ? 'queued' : 'running',
        mode,
        startNode: node.name,
        startData: order.startItems?.map(({ json }) => json),
        retriedId: order.retried?.id ?? null,
        graph,
        createdAt: time(),
        finishedAt: null,
        resumeAt: null,
        error: null,
        warning: null,
      });
      const outputs =
        mode === 'node' ? outputsBefore(tables, workflowId, graph, node.name) : new Map<string, ItemLists>();
      const run = newUnfinishedRun(row.id, place, order, outputs);
      unfinished.set(row.id, run);
      site.run(async () => {
        if (isQueued) await run.begun.promise;
        if (!unfinished.has(row.id)) return;
        tellRun(site, row.id, RUN_EVENTS.started, {});
        try {
          await work(run, firstTurn(run));
        } catch (fault) {
          // A closing site leaves the run as it is, and ends it at its next start.
          if (!isAbort(fault)) end(run, 'failed', '網站出了問題，這次執行中斷了。');
          throw fault;
        }
      });
      return row;
    },
    endedOrWaiting: async (runId) => unfinished.get(runId)?.endedOrWaiting.promise,
    ended: async (runId) => unfinished.get(runId)?.ended.promise,
    cancel(runId) {
      const run = unfinished.get(runId);
      run?.cancel.abort();
      if (run && tables.workflowRuns.get(runId)?.status === 'queued') end(run, 'cancelled');
    },
    failInterruptedRuns() {
      const finishedAt = time();
      const failed = { status: 'failed', error: CUT_BY_RESTART, finishedAt } as const;
      for (const { id: runId, finishedAt: ended } of tables.workflowRuns.all()) {
        if (ended !== null || unfinished.has(runId)) continue;
        for (const { id } of tables.workflowRunTurns.where({ runId, finishedAt: null }))
          tables.workflowRunTurns.patch(id, failed);
        tables.workflowRuns.patch(runId, { ...failed, ...NO_LONGER_WAITS });
      }
    },
    answerCall(runId, call, answer) {
      const run = unfinished.get(runId);
      if (run?.awaitedCall?.call !== call) return false;
      run.awaitedCall.answer(answer);
      // The run goes on a moment later, and a second answer must not count.
      run.awaitedCall = null;
      return true;
    },
  };
}
