/*
 * Builds the stores, the stream and the actions for runs, and connects them to the editor and the
 * query cache. The stream writes to `runState` through a writer, and the flows use that same store
 * and stream, so a run started by a press and the events that follow it end up in one state. Runs
 * from both sides go through `remember`, which updates the cached list.
 */
import type { QueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { SocketHolder } from '@velmora/core/web/collab/collab-socket';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { readRun } from '@velmora/core/workflow/run/run-requests';
import { isRunGoing } from '@velmora/core/workflow/run/run-status';
import { rereadAfter } from '../../http/reread-if-unsure';
import type { EditorStore } from '../editor-store';
import { NODE_OUTPUTS } from '../node-data/node-output-query';
import { createOldGraphViewStore, type OldGraphViewStore } from './old-graph-view';
import { createRunFlows, type RunFlows } from './run-flows';
import { rememberInRunList } from './run-list-query';
import type { RunListStore } from './run-list-store';
import { createRunStateStore, runWriterOf, type RunStateStore } from './run-state';
import { createRunStream, type RunStream } from './run-stream';

export interface WorkflowRunParts {
  runState: RunStateStore;
  oldGraph: OldGraphViewStore;
  stream: RunStream;
  flows: RunFlows;
  /** Adds a run to 「執行紀錄」. If it has ended, the open node shows its output. */
  remember(run: WorkflowRun): void;
}

export interface WorkflowRunPartsOptions {
  http: HttpClient;
  queryClient: QueryClient;
  editor: EditorStore;
  /** Null outside the shell. */
  socket: Pick<SocketHolder, 'get'> | null;
  runList: RunListStore;
}

/** Everything that the page of a workflow needs for its runs. */
export function createWorkflowRunParts({
  http,
  queryClient,
  editor,
  socket,
  runList,
}: WorkflowRunPartsOptions): WorkflowRunParts {
  const remember = (run: WorkflowRun) => {
    void rememberInRunList(queryClient, runList, run);
    // A run that is still going leaves the cached outputs alone. Once it has ended they are marked
    // stale, so queries in use read them again.
    if (!isRunGoing(run)) void queryClient.invalidateQueries({ queryKey: NODE_OUTPUTS });
  };
  const runState = createRunStateStore();
  const oldGraph = createOldGraphViewStore({ typeOf: editor.getState().typeOf });
  const stream = createRunStream(
    runWriterOf(runState),
    () => socket?.get() ?? null,
    async (runId) => {
      const run = await readRun(http, runId);
      // The stream's reads add a run to the list only once it has ended, so reads along the way
      // don't touch the cached page.
      if (!isRunGoing(run)) remember(run);
      return run;
    },
  );
  const flows = createRunFlows({
    http,
    // Looked up on each call, because the open workflow can change while a request is running and
    // the flows compare against the current one.
    openWorkflow: () => editor.getState().workflow,
    showError: (text) => editor.getState().showError(text),
    tellRefusal: editor.getState().tellRefusal,
    dismissError: () => editor.getState().dismissError(),
    remember,
    rereadAfter: (error) => rereadAfter(queryClient, error),
    runState,
    stream,
    graph: () => editor.getState().graph.getState().graph,
    saveGraph: () => editor.getState().save('run'),
    oldGraph,
  });
  return { runState, oldGraph, stream, flows, remember };
}
