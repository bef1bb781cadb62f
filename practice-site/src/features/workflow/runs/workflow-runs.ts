import { ownValue } from '@velmora/core/own-value';
import { isRecord } from '@velmora/core/is-record';
import { feedersOf } from '@velmora/core/workflow/graph/graph-parents';
import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { MAIN } from '@velmora/core/workflow/graph/workflow-graph';
import { wiresOf } from '@velmora/core/workflow/graph/wires';
import { draftOf, STOP_WORKFLOW } from '@velmora/core/workflow/node-form/node-settings-rules';
import { channelOf, RUN_EVENTS } from '@velmora/core/workflow/run/run-channel';
import type { RunMode, RunStatus } from '@velmora/core/workflow/run/run-status';
import { isAbort } from '../../../kit/background';
import type { Site } from '../../../kit/site';
import { nodeTypeOf } from '../node-types/node-types';
import { createSandbox, type Sandbox, type SandboxScope } from '../sandbox/create-sandbox';
import { workOut } from '../sandbox/expressions';
import { linesOfPin, runItemsOf, scopeOf, type EngineItem, type ItemLines } from './engine-items';
import { NODE_RUNNERS, NodeFailure, type NodeWork } from './node-runners';
import { passRecordOf, type RunPassRow, type WorkflowRunRow } from './run-rows';
import { addToLine, inputLineOf, inputsFrom, linesOfPass, outputsBefore } from './stored-outputs';

export interface RunOrder {
  workflowId: string;
  personId: string;
  clientKey: string | null;
  graph: WorkflowGraph;
  /** The node with which the run starts, or the only one that it runs. */
  node: GraphNode;
  mode: RunMode;
  /** The run that this one retries. What worked there is taken over and does not run again. */
  retried?: WorkflowRunRow;
}

export interface WorkflowRuns {
  sandbox: Sandbox;
  /** Returns at once. An order with a known key returns the run that it started before. */
  start(order: RunOrder): WorkflowRunRow;
  /** Settles when the run has ended or waits. */
  settled(runId: string): Promise<void>;
  /** The run ends after the node that works now. A waiting one ends at once. */
  cancel(runId: string): void;
}

/** A run that is going on. */
interface GoingRun {
  id: string;
  cancel: AbortController;
  settled: Promise<void>;
  settle(): void;
  order: RunOrder;
  /** What each node gave out last. */
  outputs: Map<string, ItemLines>;
  passCount: number;
  warning: string | null;
}

interface Pass {
  node: GraphNode;
  /** One list of items for each input line. */
  inputs: ItemLines;
  /** The name of the node that gave the items. */
  before: string;
}

const CODE_LIMIT_MS = 10_000;
/** A circle without an end stops here. */
const MOST_PASSES = 1000;
const MOST_KEPT_ITEMS = 1000;
/** The real broadcaster drops a larger event. A window then reads the pass. */
const LARGEST_ITEMS_EVENT = 50_000;
const CUT_BY_RESTART = '網站重新啟動，這次執行中斷了。';

/** Starts and runs workflows. What it tells on a run's channel was stored before. */
export function createWorkflowRuns(site: Site): WorkflowRuns {
  const { tables, live, time } = site;
  const sandbox = createSandbox(site);
  const going = new Map<string, GoingRun>();

  const tell = (runId: string, event: string, data: object) => live.broadcast(channelOf(runId), event, data);

  const end = (run: GoingRun, status: RunStatus, error: string | null = null) => {
    const ended = { status, error, warning: run.warning, finishedAt: time(), resumeAt: null };
    tables.workflowRuns.patch(run.id, ended);
    going.delete(run.id);
    tell(run.id, RUN_EVENTS.finished, { run_id: run.id, status, error });
    run.settle();
  };

  const variablesOf = (
    { id, order }: GoingRun,
    runIndex: number,
    before: string,
  ): SandboxScope['variables'] => {
    const now = new Date(site.now()).toISOString();
    return {
      ...variablesAt(now, order.workflowId, tables.workflows.get(order.workflowId)?.name ?? ''),
      $execution: { id, mode: order.mode },
      $prevNode: { name: before },
      $runIndex: runIndex,
    };
  };

  /** The same pass of the run that is being retried, if it succeeded there. A node that is run alone runs again. */
  const workedBefore = ({ order: { retried, mode } }: GoingRun, nodeName: string, runIndex: number) =>
    retried && mode !== 'node'
      ? tables.workflowRunPasses.find({ runId: retried.id, nodeName, runIndex, status: 'success' })
      : undefined;

  /** Parks the run until its time has come or somebody cancels it. */
  const waitFor = async (run: GoingRun, passId: string, ms: number) => {
    const resumeAt = new Date(site.now() + ms).toISOString();
    tables.workflowRuns.patch(run.id, { status: 'waiting', resumeAt });
    tell(
      run.id,
      RUN_EVENTS.node,
      passRecordOf(tables.workflowRunPasses.patch(passId, { status: 'waiting' })!),
    );
    run.settle();
    const { signal } = run.cancel;
    await new Promise<void>((resolve) => {
      if (signal.aborted) return resolve();
      const stop = site.after(ms, resolve);
      signal.addEventListener('abort', () => {
        stop();
        resolve();
      });
    });
    if (signal.aborted) return;
    tables.workflowRuns.patch(run.id, { status: 'running', resumeAt: null });
    tell(
      run.id,
      RUN_EVENTS.node,
      passRecordOf(tables.workflowRunPasses.patch(passId, { status: 'running' })!),
    );
  };

  const outputOf = (
    run: GoingRun,
    { node, inputs, before }: Pass,
    pass: RunPassRow,
  ): Promise<ItemLines> | ItemLines => {
    const pin = run.order.mode === 'manual' ? ownValue(run.order.graph.pinData, node.name) : undefined;
    if (pin !== undefined) return linesOfPin(pin);
    const work = ownValue(NODE_RUNNERS, node.type);
    if (!work) throw new NodeFailure(`這個網站不認識「${node.type}」這種節點。`);

    const takenLines = draftOf(node).executeOnce ? inputs.map((line) => line.slice(0, 1)) : inputs;
    const taken = takenLines.flat();
    const parameters = node.parameters ?? {};
    const scope = () => scopeOf(variablesOf(run, pass.runIndex, before), taken, run.outputs);
    const nodeWork: NodeWork = {
      items: taken,
      inputs: takenLines,
      parameters,
      async workedOut() {
        const given = taken.map((_, item) => ({ value: parameters, item }));
        const results = await workOut(sandbox, scope(), given);
        return results.map((result) => {
          if ('error' in result) throw new NodeFailure(result.error);
          return isRecord(result.value) ? (result.value as Readonly<Record<string, unknown>>) : {};
        });
      },
      async runCode(code) {
        const task = { item: 0, code: `(async () => {\n${code}\n})()` };
        const [result] = await sandbox.run(scope(), [task], CODE_LIMIT_MS);
        if ('error' in result!) throw new NodeFailure(result.error);
        return result!.value;
      },
      waitFor: (ms) => waitFor(run, pass.id, ms),
    };
    return work(nodeWork);
  };

  /** Runs a node once. Returns what it gave out, or the reason why the run cannot go on. */
  const runPass = async (
    run: GoingRun,
    { node, inputs, before }: Pass,
  ): Promise<ItemLines | { error: string }> => {
    const settings = draftOf(node);
    const type = nodeTypeOf(node.type);
    const runIndex = tables.workflowRunPasses.where({ runId: run.id, nodeName: node.name }).length;
    const startedAt = time();
    const pass = tables.workflowRunPasses.add({
      runId: run.id,
      nodeName: node.name,
      nodeType: node.type,
      runIndex,
      runOrder: run.passCount++,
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
    tell(run.id, RUN_EVENTS.nodeStarted, passRecordOf(pass));

    const finish = (change: Partial<RunPassRow>, lines: ItemLines) => {
      const given = runItemsOf(lines);
      const kept = { outputItems: given.slice(0, MOST_KEPT_ITEMS), outputCount: given.length };
      const ended = tables.workflowRunPasses.patch(pass.id, { ...change, ...kept, finishedAt: time() })!;
      const told = { run_id: run.id, node_id: pass.id, items: ended.outputItems };
      if (JSON.stringify(told).length < LARGEST_ITEMS_EVENT) tell(run.id, RUN_EVENTS.nodeItems, told);
      tell(run.id, RUN_EVENTS.node, passRecordOf(ended));
      return lines;
    };

    if (settings.disabled) return finish({ status: 'skipped' }, [inputs.flat()]);
    const worked = workedBefore(run, node.name, runIndex);
    if (worked) return finish({ status: 'success', isCarriedOver: true }, linesOfPass(worked));
    const tries = settings.retryOnFail && !type?.neverRetries ? settings.maxTries : 1;
    for (let tryCount = 1; ; tryCount += 1) {
      try {
        const lines = await outputOf(run, { node, inputs, before }, pass);
        if (run.cancel.signal.aborted && tables.workflowRunPasses.get(pass.id)?.status === 'waiting')
          return finish({ status: 'cancelled', tryCount }, []);
        const isEmpty = lines.every((line) => line.length === 0);
        const given = isEmpty && settings.alwaysOutputData ? [[{ json: {} }]] : lines;
        return finish({ status: 'success', tryCount }, given);
      } catch (fault) {
        if (!(fault instanceof NodeFailure)) throw fault;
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
        // The line for errors comes after those of the type.
        const ownLines = settings.onError === 'continueErrorOutput' ? (type?.outputs ?? [{}]) : [];
        return finish(failed, [...ownLines.map(() => []), told]);
      }
    }
  };

  const work = async (run: GoingRun, first: Pass) => {
    const { graph, mode } = run.order;
    const wires = wiresOf(graph).filter(({ type }) => type === MAIN);
    const nodes = new Map(graph.nodes.map((node) => [node.name, node]));
    /** Nodes that have yet to get items by some of their input lines. */
    const gathering = new Map<string, { pass: Pass; inputs: EngineItem[][]; left: Set<number> }>();
    const passes = [first];

    /** Returns the pass that can begin with these items, if nothing else is to come. */
    const arrive = (node: GraphNode, line: number, items: readonly EngineItem[], before: string): Pass[] => {
      const lines = new Set(
        wires.filter(({ end: into }) => into.node === node.name).map(({ end: into }) => inputLineOf(into)),
      );
      if (lines.size < 2) return [{ node, inputs: [items], before }];
      const inputs: EngineItem[][] = [];
      const held = gathering.get(node.name) ?? { pass: { node, inputs, before }, inputs, left: lines };
      gathering.set(node.name, held);
      addToLine(held.inputs, line, items);
      held.left.delete(line);
      if (held.left.size > 0) return [];
      gathering.delete(node.name);
      return [held.pass];
    };
    /** A line from a branch that was not taken never brings anything. */
    const nextPass = () => {
      const [waiting] = passes.length === 0 ? gathering.values() : [];
      if (waiting) gathering.delete(waiting.pass.node.name);
      return passes.shift() ?? waiting?.pass;
    };

    for (let pass = nextPass(); pass; pass = nextPass()) {
      const { node } = pass;
      const turns = tables.workflowRunPasses.where({ runId: run.id, nodeName: node.name }).length;
      if (run.passCount >= MOST_PASSES || turns >= (draftOf(node).turnCap ?? Infinity))
        return end(run, 'failed', `「${node.name}」執行的次數超過上限。`);

      const lines = await runPass(run, pass);
      if ('error' in lines) return end(run, 'failed', lines.error);
      if (run.cancel.signal.aborted) return end(run, 'cancelled');
      run.outputs.set(node.name, lines);
      if (mode === 'node') break;

      // One branch runs to its end before the next one starts.
      const next = wires
        .filter(({ from }) => from === node.name)
        .flatMap(({ fromLine, end: into }) => {
          const [reached, items] = [nodes.get(into.node), lines[fromLine] ?? []];
          return reached && items.length > 0 ? arrive(reached, inputLineOf(into), items, node.name) : [];
        });
      passes.unshift(...next);
    }
    end(run, 'success');
  };

  return {
    sandbox,
    start(order) {
      const { workflowId, personId, clientKey, graph, node, mode } = order;
      const known = clientKey && tables.workflowRuns.find({ workflowId, personId, clientKey, mode });
      if (known) return known;

      const row = tables.workflowRuns.add({
        workflowId,
        personId,
        clientKey,
        status: 'running',
        mode,
        startNode: node.name,
        retriedId: order.retried?.id ?? null,
        graph,
        createdAt: time(),
        finishedAt: null,
        resumeAt: null,
        error: null,
        warning: null,
      });
      const outputs =
        mode === 'node' ? outputsBefore(tables, workflowId, graph, node.name) : new Map<string, ItemLines>();
      let settle = () => {};
      const run: GoingRun = {
        id: row.id,
        cancel: new AbortController(),
        settled: new Promise((resolve) => (settle = resolve)),
        settle: () => settle(),
        order,
        outputs,
        passCount: 0,
        warning: null,
      };
      going.set(row.id, run);
      site.run(async () => {
        tell(row.id, RUN_EVENTS.started, { run_id: row.id });
        try {
          const before = feedersOf(graph).get(node.name)?.[0]?.from ?? '';
          await work(run, { node, inputs: inputsFrom(graph, node.name, outputs), before });
        } catch (fault) {
          // A closing site leaves the run as it is, and ends it at its next start.
          if (!isAbort(fault)) end(run, 'failed', '網站出了問題，這次執行中斷了。');
          throw fault;
        }
      });
      return row;
    },
    settled: async (runId) => going.get(runId)?.settled,
    cancel: (runId) => going.get(runId)?.cancel.abort(),
  };
}

export function variablesAt(now: string, id: string, name: string): SandboxScope['variables'] {
  return { $now: now, $today: now.slice(0, 10), $workflow: { id, name }, $vars: {} };
}

/** Nothing goes on with a run that an end of the site cut off. */
export function failCutRuns({ tables, time }: Site): void {
  for (const run of tables.workflowRuns.all()) {
    if (run.finishedAt !== null) continue;
    const finishedAt = time();
    for (const { id, finishedAt: ended } of tables.workflowRunPasses.where({ runId: run.id }))
      if (ended === null)
        tables.workflowRunPasses.patch(id, { status: 'failed', error: CUT_BY_RESTART, finishedAt });
    const failed = { status: 'failed', error: CUT_BY_RESTART, finishedAt, resumeAt: null } as const;
    tables.workflowRuns.patch(run.id, failed);
  }
}
