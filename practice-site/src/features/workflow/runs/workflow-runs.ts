import { ownValue } from '@velmora/core/own-value';
import { isDeeperThan } from '@velmora/core/is-deeper-than';
import { isPlainRecord } from '@velmora/core/is-plain-record';
import { WORKFLOW_KIND } from '@velmora/core/permission/grantee-kinds';
import { feedersOf } from '@velmora/core/workflow/graph/graph-parents';
import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { MAIN } from '@velmora/core/workflow/graph/workflow-graph';
import { wiresOf } from '@velmora/core/workflow/graph/wires';
import { shownChoices } from '@velmora/core/workflow/node-form/choices/saved-choice';
import { fieldValuesIn } from '@velmora/core/workflow/node-form/field-places';
import { draftOf, STOP_WORKFLOW } from '@velmora/core/workflow/node-form/node-settings-rules';
import { channelOf, RUN_EVENTS } from '@velmora/core/workflow/run/run-channel';
import type { RunMode, RunStatus } from '@velmora/core/workflow/run/run-status';
import { isAbort } from '../../../kit/background';
import { Refusal, refusal } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import type { Belonging } from '../../../shared/permission/grantees';
import { DEEPEST_DATA } from '../graph-from-client';
import { RUN_WORKFLOW } from '../node-types/flow-types';
import { nodeTypeOf } from '../node-types/node-types';
import { createSandbox, type Sandbox } from '../sandbox/create-sandbox';
import { workOut } from '../sandbox/expressions';
import { limitOf, runsOfHour } from '../settings/project-settings';
import { linesOfPin, runItemsOf, scopeOf, type EngineItem, type ItemLines } from './engine-items';
import { startErrorWorkflow } from './error-workflow';
import { expressionNames } from './expression-names';
import { keepRunFile } from './run-files';
import { NODE_RUNNERS } from './node-runners';
import { NodeFailure, type NodeWork, type RunCall, type RunWait, type Values } from './node-work';
import { passRecordOf, type RunPassRow, type WorkflowRunRow } from './run-rows';
import { LOOP } from './runners/flow-runners';
import { runSubWorkflow } from './runners/sub-workflow-runner';
import { addToLine, inputLineOf, inputsFrom, linesOfPass, outputsBefore } from './stored-outputs';

export interface RunOrder {
  workflowId: string;
  /** Null for a run that no person started. */
  personId: string | null;
  clientKey: string | null;
  graph: WorkflowGraph;
  /** The node with which the run starts, or the only one that it runs. */
  node: GraphNode;
  mode: RunMode;
  /** What the trigger gives out. */
  startItems?: readonly EngineItem[];
  /** The run that this one retries. What worked there is taken over and does not run again. */
  retried?: WorkflowRunRow;
  /** How many runs started one another before this one. */
  depth?: number;
}

export interface WorkflowRuns {
  sandbox: Sandbox;
  /**
   * Returns at once. An order with a known key returns the run that it started before. Throws a refusal once the
   * project has used up its runs of the hour.
   */
  start(order: RunOrder): WorkflowRunRow;
  /** Settles when the run has ended or waits. */
  settled(runId: string): Promise<void>;
  ended(runId: string): Promise<void>;
  /** The run ends after the node that works now. A waiting one ends at once. */
  cancel(runId: string): void;
  /** Nothing goes on with a run that an end of the site cut off. */
  endCutRuns(): void;
  /** Hands a run what it waits for. Returns false for one that does not wait for it. */
  answerCall(runId: string, call: RunCall, answer: unknown): boolean;
}

/** A run that has yet to end. */
interface GoingRun {
  id: string;
  /** Runs of one place share its limits. */
  place: string | null;
  cancel: AbortController;
  begun: Signal;
  settled: Signal;
  ended: Signal;
  order: RunOrder;
  /** What each node gave out last. */
  outputs: Map<string, ItemLines>;
  /** What nodes keep between their passes, by their names. */
  memories: Map<string, Map<string, unknown>>;
  passCount: number;
  /** How much its passes gave out, as JSON. */
  keptCharacters: number;
  /** Without the time in which it waited. */
  workedMs: number;
  warning: string | null;
  awaitedCall: { call: RunCall; answer(value: unknown): void } | null;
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
const MOST_PASSES = 5000;
const MOST_KEPT_ITEMS = 1000;
const MOST_KEPT_CHARACTERS = 50_000_000;
/** The real broadcaster drops a larger event. A window then reads the pass. */
const LARGEST_ITEMS_EVENT = 50_000;
const CUT_BY_RESTART = '網站重新啟動，這次執行中斷了。';

const NO_LONGER_WAITS = { resumeAt: null, awaitedCall: null, awaitedForm: null };

class RunCancelled extends Error {}

/** Starts and runs workflows. What it tells on a run's channel was stored before. */
export function createWorkflowRuns(site: Site): WorkflowRuns {
  const { tables, live, time } = site;
  const sandbox = createSandbox(site);
  const going = new Map<string, GoingRun>();
  // Here rather than at the start of the site, since seeds run workflows too, whose rights then count.
  site.services.executors.offer(WORKFLOW_KIND, () =>
    tables.workflows
      .where({ deletedAt: null })
      .map(({ id, name, ownerId, projectId = null }) => ({ id, name, ownerId, projectId })),
  );

  const tell = (runId: string, event: string, data: object) => live.broadcast(channelOf(runId), event, data);
  const changePass = (runId: string, passId: string, change: Partial<RunPassRow>) =>
    tell(runId, RUN_EVENTS.node, passRecordOf(tables.workflowRunPasses.patch(passId, change)!));

  const hasRoom = (place: string | null) => {
    const working = [...going.values()].filter(
      (run) => run.place === place && tables.workflowRuns.get(run.id)?.status === 'running',
    );
    return working.length < limitOf(tables, place, 'concurrent_runs');
  };
  const beginQueued = () => {
    for (const { id, place, begun } of going.values()) {
      if (tables.workflowRuns.get(id)?.status !== 'queued' || !hasRoom(place)) continue;
      tables.workflowRuns.patch(id, { status: 'running' });
      begun.give();
    }
  };

  const end = (run: GoingRun, status: RunStatus, error: string | null = null) => {
    const ended = { status, error, warning: run.warning, finishedAt: time(), ...NO_LONGER_WAITS };
    const row = tables.workflowRuns.patch(run.id, ended)!;
    going.delete(run.id);
    tell(run.id, RUN_EVENTS.finished, { run_id: run.id, status, error });
    for (const signal of [run.begun, run.settled, run.ended]) signal.give();
    beginQueued();
    if (status === 'failed') startErrorWorkflow(site, row);
  };

  /** The same pass of the run that is being retried, if it succeeded there. A node that is run alone runs again. */
  const workedBefore = (
    { order: { retried, mode } }: GoingRun,
    { name, type }: GraphNode,
    runIndex: number,
  ) =>
    // A loop has to remember its batches, and running it again does no harm.
    retried && mode !== 'node' && type !== LOOP
      ? tables.workflowRunPasses.find({ runId: retried.id, nodeName: name, runIndex, status: 'success' })
      : undefined;

  const park = async <Value>(run: GoingRun, passId: string, wait: RunWait<Value>): Promise<Value> => {
    const { signal } = run.cancel;
    const since = site.now();
    const resumeAt = 'ms' in wait ? new Date(since + wait.ms).toISOString() : null;
    const happened = new Promise<unknown>((resolve, reject) => {
      signal.addEventListener('abort', () => reject(new RunCancelled()));
      if ('ms' in wait)
        signal.addEventListener(
          'abort',
          site.after(wait.ms, () => resolve(undefined)),
        );
      else if ('call' in wait) run.awaitedCall = { call: wait.call, answer: resolve };
      else wait.until(signal).then(resolve, reject);
    });
    const awaited = 'call' in wait ? { awaitedCall: wait.call, awaitedForm: wait.form } : {};
    tables.workflowRuns.patch(run.id, { status: 'waiting', resumeAt, ...awaited });
    changePass(run.id, passId, { status: 'waiting' });
    run.settled.give();
    beginQueued();
    try {
      signal.throwIfAborted();
      return (await happened) as Value;
    } finally {
      run.awaitedCall = null;
      run.workedMs -= site.now() - since;
      if (!signal.aborted) {
        tables.workflowRuns.patch(run.id, { status: 'running', ...NO_LONGER_WAITS });
        changePass(run.id, passId, { status: 'running' });
      }
    }
  };

  const outputOf = (
    run: GoingRun,
    { node, inputs, before }: Pass,
    pass: RunPassRow,
  ): Promise<ItemLines> | ItemLines => {
    const { order } = run;
    const pin = order.mode === 'manual' ? ownValue(order.graph.pinData, node.name) : undefined;
    if (pin !== undefined) return linesOfPin(pin);
    const runNode =
      node.type === RUN_WORKFLOW ? runSubWorkflow(order.depth ?? 0) : ownValue(NODE_RUNNERS, node.type);
    if (!runNode) throw new NodeFailure(`這個網站不認識「${node.type}」這種節點。`);

    const takenLines = draftOf(node).executeOnce ? inputs.map((line) => line.slice(0, 1)) : inputs;
    const taken = takenLines.flat();
    const workflow = tables.workflows.get(order.workflowId)!;
    const { fields = [] } = nodeTypeOf(node.type) ?? {};
    /** As the node's form shows them. */
    const asShown = (values: unknown): Values =>
      shownChoices(fields, fieldValuesIn(fields, isPlainRecord(values) ? values : {}));
    const scope = () => {
      const { id } = run;
      const names = { id, mode: order.mode, before, index: pass.runIndex };
      return scopeOf(expressionNames(site, workflow, names), taken, run.outputs);
    };
    const workedOut = async (count: number) => {
      const given = Array.from({ length: count }, (_, item) => ({ value: node.parameters, item }));
      return (await workOut(sandbox, scope(), given)).map((result) => {
        if ('error' in result) throw new NodeFailure(result.error);
        return asShown(result.value);
      });
    };
    const memory = run.memories.get(node.name) ?? new Map<string, unknown>();
    run.memories.set(node.name, memory);
    const nodeWork: NodeWork = {
      site,
      workflow,
      nodeName: node.name,
      items: taken,
      inputs: takenLines,
      startItems: order.startItems ?? null,
      parameters: asShown(node.parameters),
      workedOut: () => workedOut(taken.length),
      workedOutOnce: async () => (await workedOut(1))[0]!,
      async runCode(code) {
        const task = { item: 0, code: `(async () => {\n${code}\n})()` };
        const [result] = await sandbox.run(scope(), [task], CODE_LIMIT_MS);
        if ('error' in result!) throw new NodeFailure(result.error);
        return result!.value;
      },
      park: (wait) => park(run, pass.id, wait),
      memory,
      keepFile: (content, about) => keepRunFile(site, run.id, content, about),
      assignTo: (conversationId) => void tables.workflowRunPasses.patch(pass.id, { conversationId }),
    };
    return runNode(nodeWork);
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
      const items = given.slice(0, MOST_KEPT_ITEMS);
      const told = { run_id: run.id, node_id: pass.id, items };
      const { length } = JSON.stringify(told);
      run.keptCharacters += length;
      const outputItems = run.keptCharacters > MOST_KEPT_CHARACTERS ? [] : items;
      const kept = { outputItems, outputCount: given.length, finishedAt: time() };
      const ended = tables.workflowRunPasses.patch(pass.id, { ...change, ...kept })!;
      if (length < LARGEST_ITEMS_EVENT) tell(run.id, RUN_EVENTS.nodeItems, told);
      tell(run.id, RUN_EVENTS.node, passRecordOf(ended));
      return lines;
    };

    if (settings.disabled) return finish({ status: 'skipped' }, [inputs.flat()]);
    const worked = workedBefore(run, node, runIndex);
    if (worked) return finish({ status: 'success', isCarriedOver: true }, linesOfPass(worked));
    const tries = settings.retryOnFail && !type?.neverRetries ? settings.maxTries : 1;
    for (let tryCount = 1; ; tryCount += 1) {
      try {
        const lines = await outputOf(run, { node, inputs, before }, pass);
        if (
          isDeeperThan(
            DEEPEST_DATA,
            lines.map((line) => line.map(({ json }) => json)),
          )
        )
          throw new NodeFailure('輸出的資料包了太多層。');
        const isEmpty = lines.every((line) => line.length === 0);
        const given = isEmpty && settings.alwaysOutputData ? [[{ json: {} }]] : lines;
        return finish({ status: 'success', tryCount }, given);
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
    const { settings } = tables.workflows.get(run.order.workflowId)!;
    const seconds = settings?.run_timeout_seconds ?? limitOf(tables, run.place, 'run_timeout_seconds');
    const turnCap = limitOf(tables, run.place, 'node_turn_cap');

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
    const nextPass = (): Pass | undefined => {
      const next = passes.shift();
      if (next) return next;
      // A line from a branch that was not taken never brings anything.
      const [waiting] = gathering.values();
      if (waiting) {
        gathering.delete(waiting.pass.node.name);
        return waiting.pass;
      }
      // Nothing came back of a loop's batch, so the next one begins.
      const looping = graph.nodes.find(({ name }) => run.memories.get(name)?.has(LOOP));
      return looping && { node: looping, inputs: [[]], before: looping.name };
    };

    for (let pass = nextPass(); pass; pass = nextPass()) {
      const { node } = pass;
      const turns = tables.workflowRunPasses.where({ runId: run.id, nodeName: node.name }).length;
      if (run.passCount >= MOST_PASSES || turns >= Math.min(draftOf(node).turnCap ?? Infinity, turnCap))
        return end(run, 'failed', `「${node.name}」執行的次數超過上限。`);

      const since = site.now();
      const lines = await runPass(run, pass);
      run.workedMs += site.now() - since;
      if ('error' in lines) return end(run, 'failed', lines.error);
      if (run.cancel.signal.aborted) return end(run, 'cancelled');
      if (run.workedMs > seconds * 1000) return end(run, 'failed', `執行超過了 ${seconds} 秒的上限。`);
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

  const requireLeftOfHour = (belonging: Belonging) => {
    const { projectId } = belonging;
    if (runsOfHour(site, belonging).runs < limitOf(tables, projectId, 'runs_per_hour')) return;
    // The refusal takes back what the request wrote.
    if (projectId !== null) site.run(() => tables.refusedRuns.add({ projectId, at: time() }));
    throw refusal(422, '這一小時的執行次數已經用完了，請晚一點再試。');
  };

  return {
    sandbox,
    start(order) {
      const { workflowId, personId, clientKey, graph, node, mode } = order;
      const known = clientKey && tables.workflowRuns.find({ workflowId, personId, clientKey, mode });
      if (known) return known;
      const { projectId: place = null, ownerId } = tables.workflows.get(workflowId)!;
      requireLeftOfHour({ projectId: place, ownerId });

      const isQueued = mode !== 'node' && mode !== 'sub_workflow' && !hasRoom(place);
      const row = tables.workflowRuns.add({
        workflowId,
        personId,
        clientKey,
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
        mode === 'node' ? outputsBefore(tables, workflowId, graph, node.name) : new Map<string, ItemLines>();
      const run: GoingRun = {
        id: row.id,
        place,
        cancel: new AbortController(),
        begun: createSignal(),
        settled: createSignal(),
        ended: createSignal(),
        order,
        outputs,
        memories: new Map(),
        passCount: 0,
        keptCharacters: 0,
        workedMs: 0,
        warning: null,
        awaitedCall: null,
      };
      going.set(row.id, run);
      site.run(async () => {
        if (isQueued) await run.begun.given;
        if (!going.has(row.id)) return;
        tell(row.id, RUN_EVENTS.started, { run_id: row.id });
        try {
          const before = feedersOf(graph).get(node.name)?.[0]?.from ?? '';
          // A node that is run before any other has at least one item to work with.
          const inputs = outputs.size > 0 ? inputsFrom(graph, node.name, outputs) : [[{ json: {} }]];
          await work(run, { node, inputs, before });
        } catch (fault) {
          // A closing site leaves the run as it is, and ends it at its next start.
          if (!isAbort(fault)) end(run, 'failed', '網站出了問題，這次執行中斷了。');
          throw fault;
        }
      });
      return row;
    },
    settled: async (runId) => going.get(runId)?.settled.given,
    ended: async (runId) => going.get(runId)?.ended.given,
    cancel(runId) {
      const run = going.get(runId);
      run?.cancel.abort();
      if (run && tables.workflowRuns.get(runId)?.status === 'queued') end(run, 'cancelled');
    },
    endCutRuns() {
      const finishedAt = time();
      const failed = { status: 'failed', error: CUT_BY_RESTART, finishedAt } as const;
      for (const { id: runId, finishedAt: ended } of tables.workflowRuns.all()) {
        if (ended !== null || going.has(runId)) continue;
        for (const { id } of tables.workflowRunPasses.where({ runId, finishedAt: null }))
          tables.workflowRunPasses.patch(id, failed);
        tables.workflowRuns.patch(runId, { ...failed, ...NO_LONGER_WAITS });
      }
    },
    answerCall(runId, call, answer) {
      const run = going.get(runId);
      if (run?.awaitedCall?.call !== call) return false;
      run.awaitedCall.answer(answer);
      // The run goes on a moment later, and a second answer must not count.
      run.awaitedCall = null;
      return true;
    },
  };
}

interface Signal {
  given: Promise<void>;
  give(): void;
}

function createSignal(): Signal {
  let give = () => {};
  const given = new Promise<void>((resolve) => (give = resolve));
  return { given, give };
}
