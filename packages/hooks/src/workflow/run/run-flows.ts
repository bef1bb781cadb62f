import { serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { atPress } from '@velmora/core/web/press/at-press';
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
  RUN_FOUND,
  RUN_LOST,
  STOP_FAILED,
} from '@velmora/core/workflow/run/run-words';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import type { EditorState } from '../editor-store';
import type { OldGraphViewStore } from './old-graph-view';
import type { RunStateStore } from './run-state';
import type { RunStream } from './run-stream';
import { sendRunStart, startFailureLine } from './start-keys';

export interface RunFlowsEnvironment {
  http: HttpClient;
  openWorkflow(): Pick<WorkflowRecord, 'id' | 'may_edit' | 'graph_version'> | null;
  /** Shows a line on the open workflow, and returns the function that takes it away again. */
  showError(text: string): () => void;
  /** Takes the line away that an earlier press left there. */
  dismissError(): void;
  /** Writes a run into 「執行紀錄」. */
  remember(run: WorkflowRun): void;
  runState: RunStateStore;
  stream: RunStream;
  /** Missing on a page that draws no canvas: there, only the saved graph is on the screen. */
  canvas?: {
    hasUnsavedGraph(): boolean;
    /** Returns whether the graph on the screen is the saved one afterwards. */
    save(): Promise<boolean>;
    runSaved: EditorState['runSaved'];
    oldGraph: OldGraphViewStore;
  };
}

export interface RunFlows {
  /** 「執行」. Returns the run if it is being watched. A press does nothing while an earlier one still starts its run. */
  runWorkflow(triggerNode: string): Promise<WorkflowRun | null>;
  /** 「執行節點」 */
  runOneNode(nodeName: string): Promise<void>;
  stopRun(): Promise<void>;
  /** Retries the watched run. Returns the new run if it is being watched. */
  retryRun(): Promise<WorkflowRun | null>;
  /** Opens a run of 「執行紀錄」, with the graph that it ran. */
  openOldRun(run: Pick<WorkflowRun, 'id'>): Promise<void>;
  /** Takes the graph of a past run off the canvas when that run is lost. Returns the function that ends this. */
  followLostRuns(): () => void;
  /** Whatever is still on its way will not be drawn. Call it when another graph or workflow comes on the screen. */
  forget(): void;
}

/** What a person does to the runs of a workflow. Only the newest of these moves draws its run. */
export function createRunFlows(environment: RunFlowsEnvironment): RunFlows {
  const { http, openWorkflow, showError, dismissError, remember, runState, stream, canvas } = environment;
  const moves = createLatestGate();
  const starting = new Set<string>();
  const runSaved: EditorState['runSaved'] = (request) => (canvas ? canvas.runSaved(request) : request());
  const isOpen = (workflowId: string) => openWorkflow()?.id === workflowId;

  const start = async ({ button, act, workflowId, prepare, request, failure }: RunStart) => {
    // A run acts on the world, so a double press must not start two.
    if (starting.has(button)) return null;
    starting.add(button);
    dismissError();
    const isNewest = moves.begin();
    const watch = async (run: WorkflowRun) => {
      if (!isNewest() || !isOpen(run.workflow_id)) return null;
      // From here on 「停止」 stands in the place of 「執行」.
      stream.leave();
      runState.getState().watch(run);
      if (isRunGoing(run) || !run.nodes) await stream.watch(run.id);
      return run;
    };
    let run: WorkflowRun | null = null;
    try {
      // When a save fails, the editor says why. A run of the older graph would only hide that.
      if (prepare && canvas?.hasUnsavedGraph() && !(await canvas.save())) return null;
      if (isNewest() && isOpen(workflowId)) prepare?.();
      run = await sendRunStart(http, {
        act,
        version: prepare && openWorkflow()?.graph_version,
        request,
        workflowId,
        onFound(found) {
          remember(found);
          if (!isOpen(workflowId)) return;
          if (isNewest()) dismissError();
          else showError(RUN_FOUND);
          void watch(found);
        },
      });
      if (run) remember(run);
    } catch (error) {
      if (isOpen(workflowId)) showError(startFailureLine(error, failure));
    } finally {
      starting.delete(button);
    }
    return run && watch(run);
  };

  return {
    async runWorkflow(triggerNode) {
      const workflow = openWorkflow();
      if (!workflow) return null;
      return start({
        button: `run ${workflow.id}`,
        act: `run ${workflow.id} ${triggerNode}`,
        workflowId: workflow.id,
        prepare: () => canvas?.oldGraph.getState().leave(),
        request: (key) => runSaved((versions) => startRun(http, workflow.id, triggerNode, key, versions)),
        failure: RUN_FAILED,
      });
    },

    async runOneNode(nodeName) {
      const workflow = openWorkflow();
      if (!workflow?.may_edit) return;
      const act = `node ${workflow.id} ${nodeName}`;
      await start({
        button: act,
        act,
        workflowId: workflow.id,
        prepare() {
          stream.leave();
          canvas?.oldGraph.getState().leave();
        },
        request: (key) => runSaved((versions) => runNode(http, workflow.id, nodeName, key, versions)),
        failure: RUN_FAILED,
      });
    },

    async stopRun() {
      const { run, stopAsked, stopping } = runState.getState();
      if (!run || stopAsked) return;
      stopping();
      try {
        await cancelRun(http, run.id);
      } catch (error) {
        const isOver = () => {
          const { run: now } = runState.getState();
          return now?.id !== run.id || !isRunGoing(now);
        };
        if (isOver()) return;
        runState.getState().stopRefused();
        const takeAway = showError(serverMessage(error, STOP_FAILED));
        // Nothing is left to stop once the run has ended by itself.
        const unsubscribe = runState.subscribe(() => {
          if (!isOver()) return;
          unsubscribe();
          takeAway();
        });
      }
    },

    async retryRun() {
      const { run } = runState.getState();
      if (!run) return null;
      const act = `retry ${run.id}`;
      return start({
        button: act,
        act,
        workflowId: run.workflow_id,
        async request(key) {
          const answer = await retryRun(http, run.id, key);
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
      const isNewest = moves.begin();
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
      // It covers the canvas, on which the person may have worked on.
      const show = () => {
        if (!isWanted()) return;
        runState.getState().watch(run);
        if (run.graph) canvas?.oldGraph.getState().showRun({ id: run.id, graph: run.graph });
        if (isRunGoing(run)) void stream.watch(run.id);
      };
      press.follow(show, { title: '執行紀錄讀好了' });
    },

    followLostRuns: () =>
      runState.subscribe((now, before) => {
        const oldGraph = canvas?.oldGraph.getState();
        if (!now.lost || before.lost || oldGraph?.viewing?.kind !== 'run') return;
        oldGraph.leave();
        showError(RUN_LOST);
      }),

    forget: () => void moves.begin(),
  };
}

interface RunStart {
  /** What was pressed. Only one press of it can be on its way. */
  button: string;
  /** What is run. */
  act: string;
  workflowId: string;
  /** Runs once the graph is saved. Without it, nothing is saved. */
  prepare?(): void;
  /** Returns null when the run will start later. */
  request(clientKey: string): Promise<WorkflowRun | null>;
  failure: string;
}
