import { earlyIds } from '@velmora/core/http/early-ids';
import { serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { atPress } from '@velmora/core/web/press/at-press';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import {
  cancelRun,
  isRunUnreadable,
  readRun,
  retryRun,
  runNode,
  startRun,
} from '@velmora/core/workflow/run/run-requests';
import { isRunGoing } from '@velmora/core/workflow/run/run-status';
import {
  OPEN_FAILED,
  RETRY_FAILED,
  RUN_FAILED,
  RUN_LOST,
  startFailureLine,
  STOP_FAILED,
} from '@velmora/core/workflow/run/run-words';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import type { OldGraphViewStore } from './old-graph-view';
import type { RunStateStore } from './run-state';
import type { RunStream } from './run-stream';

export interface RunFlowsEnvironment {
  http: HttpClient;
  openWorkflow(): Pick<WorkflowRecord, 'id' | 'name' | 'may_edit'> | null;
  /** Shows a message for the open workflow. Returns the function that removes it. */
  showError(text: string): () => void;
  /** Shows why a run of this workflow did not start, also if another one is open by then. */
  tellRefusal(workflow: Pick<WorkflowRecord, 'id' | 'name'>, reason: string): void;
  /** Removes the message of an earlier press. */
  dismissError(): void;
  /** Adds a run to 「執行紀錄」. */
  remember(run: WorkflowRun): void;
  /** Reads 「執行紀錄」 again if the run may have started although this error says that no response arrived. */
  rereadAfter(error: unknown): void;
  runState: RunStateStore;
  stream: RunStream;
  graph(): WorkflowGraph;
  /** Saves the graph if necessary. Returns whether the site then has the graph that is shown. */
  saveGraph(): Promise<boolean>;
  oldGraph: OldGraphViewStore;
}

export interface RunFlows {
  /**
   * 「執行」. Returns the run if it is being watched. Does nothing while an earlier press is still starting it, unless the
   * graph was changed since. A moved card is no such change.
   */
  runWorkflow(triggerNode: string): Promise<WorkflowRun | null>;
  /** 「執行節點」 on the canvas: runs only this node. */
  runOneNode(nodeName: string): Promise<void>;
  stopRun(): Promise<void>;
  /** Starts the watched run again. Returns the new run if it is being watched. */
  retryRun(): Promise<WorkflowRun | null>;
  /** Shows a run from 「執行紀錄」 together with the graph that it used. */
  openOldRun(run: Pick<WorkflowRun, 'id'>): Promise<void>;
  /** When a past run is deleted, removes its graph from the canvas. Returns the function that stops this. */
  followLostRuns(): () => void;
  /** Ignores running requests. Must be called when another graph or workflow is shown. */
  forget(): void;
}

interface StartingRun {
  /** The graph that runs, as `withoutPositions`. Undefined for a retry, which runs none of the page's. */
  graph: unknown;
  /** Resolves to null if the run did not start, or will start later. */
  started: Promise<WorkflowRun | null>;
  /** Whether the run will be shown once it has started. It is not if the person has gone on to something else. */
  willBeShown(): boolean;
}

const startingRuns = new WeakMap<HttpClient, Map<string, StartingRun>>();

/**
 * The runs that are being started, by their button. A run has real effects, so pressing the button again must not start
 * a second one, even if the person has left the app and returned meanwhile. It then shows the first one.
 */
function startingOf(http: HttpClient): Map<string, StartingRun> {
  const starting = startingRuns.get(http) ?? new Map<string, StartingRun>();
  startingRuns.set(http, starting);
  return starting;
}

/** The actions for the runs of a workflow. Only the run of the newest action is shown. */
export function createRunFlows(environment: RunFlowsEnvironment): RunFlows {
  const { http, openWorkflow, showError, dismissError, runState, stream, oldGraph } = environment;
  const actions = createLatestGate();
  const starting = startingOf(http);
  /** A new workflow gets its id from the site later, perhaps while its run is being started. */
  const isOpen = (workflowId: string) => {
    const open = openWorkflow();
    return open !== null && earlyIds.firstId(open.id) === earlyIds.firstId(workflowId);
  };

  const start = async ({ button, workflowId, prepare, request, failure }: RunStart) => {
    const graph = prepare && withoutPositions(environment.graph());
    const pressed = starting.get(button);
    const earlier = pressed && holdsSameData(pressed.graph, graph) ? pressed : undefined;
    if (earlier?.willBeShown()) return null;
    dismissError();
    const name = openWorkflow()?.name ?? '';
    const isNewest = actions.begin();
    const willBeShown = () => isNewest() && isOpen(workflowId);
    const begin = async () => {
      try {
        // If the save fails, the editor shows the reason, and the older saved graph is not run.
        if (prepare && !(await environment.saveGraph())) return null;
        if (willBeShown()) prepare?.();
        const run = await request();
        if (run) environment.remember(run);
        return run;
      } catch (error) {
        environment.rereadAfter(error);
        environment.tellRefusal({ id: workflowId, name }, startFailureLine(error, failure));
        return null;
      }
    };
    // The earlier press saves the graph.
    if (earlier) prepare?.();
    const started = earlier?.started ?? begin();
    starting.set(button, { graph, started, willBeShown });
    const run = await started;
    if (starting.get(button)?.started === started) starting.delete(button);
    if (!run || !willBeShown()) return null;
    stream.leave();
    runState.getState().watch(run);
    if (isRunGoing(run) || !run.nodes) await stream.watch(run.id);
    return run;
  };

  return {
    async runWorkflow(triggerNode) {
      const workflow = openWorkflow();
      if (!workflow) return null;
      return start({
        button: `run ${earlyIds.firstId(workflow.id)} ${triggerNode}`,
        workflowId: workflow.id,
        prepare: () => oldGraph.getState().leave(),
        request: () => startRun(http, workflow.id, triggerNode),
        failure: RUN_FAILED,
      });
    },

    async runOneNode(nodeName) {
      const workflow = openWorkflow();
      if (!workflow?.may_edit) return;
      await start({
        button: `node ${earlyIds.firstId(workflow.id)} ${nodeName}`,
        workflowId: workflow.id,
        prepare() {
          stream.leave();
          oldGraph.getState().leave();
        },
        request: () => runNode(http, workflow.id, nodeName),
        failure: RUN_FAILED,
      });
    },

    async stopRun() {
      const { run, stopAsked, stopping } = runState.getState();
      if (!run || stopAsked) return;
      const name = openWorkflow()?.name ?? '';
      stopping();
      try {
        await cancelRun(http, run.id);
      } catch (error) {
        const line = serverMessage(error, STOP_FAILED);
        if (runState.getState().run?.id !== run.id)
          return environment.tellRefusal({ id: run.workflow_id, name }, line);
        const hasEnded = () => {
          const { run: now } = runState.getState();
          return now?.id !== run.id || !isRunGoing(now);
        };
        if (hasEnded()) return;
        runState.getState().stopRefused();
        const removeMessage = showError(line);
        // When the run has ended by itself, the message no longer applies.
        const unsubscribe = runState.subscribe(() => {
          if (!hasEnded()) return;
          unsubscribe();
          removeMessage();
        });
      }
    },

    async retryRun() {
      const { run } = runState.getState();
      if (!run) return null;
      return start({
        button: `retry ${run.id}`,
        workflowId: run.workflow_id,
        async request() {
          const answer = await retryRun(http, run);
          if (answer.kind === 'started') return answer.run;
          const held = runState.getState();
          if (held.run?.id === run.id) held.retryWasHeld(answer.message);
          return null;
        },
        failure: RETRY_FAILED,
      });
    },

    async openOldRun({ id }) {
      dismissError();
      const press = atPress();
      const isNewest = actions.begin();
      stream.leave();
      let run: WorkflowRun;
      try {
        run = await readRun(http, id);
      } catch (error) {
        if (!isNewest()) return;
        if (isRunUnreadable(error)) runState.getState().runLost();
        else showError(serverMessage(error, OPEN_FAILED));
        return;
      }
      const isWanted = () => isNewest() && isOpen(run.workflow_id);
      if (!isWanted()) return;
      // The old graph covers the canvas, so if the person has gone on to something else meanwhile, it is only
      // offered in a toast.
      const show = () => {
        if (!isWanted()) return;
        runState.getState().watch(run);
        if (run.graph) oldGraph.getState().showRun({ id: run.id, graph: run.graph });
        if (isRunGoing(run)) void stream.watch(run.id);
      };
      press.ifStillWaiting(show, { title: '執行紀錄讀好了' });
    },

    followLostRuns: () =>
      runState.subscribe((now, before) => {
        if (!now.lost || before.lost || oldGraph.getState().viewing?.kind !== 'run') return;
        oldGraph.getState().leave();
        showError(RUN_LOST);
      }),

    forget: () => void actions.begin(),
  };
}

/** A graph whose cards were only moved runs as before. */
const withoutPositions = ({ nodes, ...others }: WorkflowGraph) => ({
  ...others,
  nodes: nodes.map(({ position: _position, ...node }) => node),
});

interface RunStart {
  /** The button that was pressed. Pressing it again while it is starting its run starts no second one of the same graph. */
  button: string;
  workflowId: string;
  /** Runs after the graph was saved. Without it, the graph is not saved. */
  prepare?(): void;
  /** Returns null if the run will start later. */
  request(): Promise<WorkflowRun | null>;
  failure: string;
}
