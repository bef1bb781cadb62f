import { serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Timers } from '@velmora/core/time/timers';
import {
  itemsAsOneLine,
  itemsByLine,
  NO_ITEMS,
  type LineFiles,
  type OpenedItems,
} from '@velmora/core/workflow/run/run-files';
import type { RunNodeRow, WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { readRun, readRunNode, runNode } from '@velmora/core/workflow/run/run-requests';
import { rowsByNodeOf, shownTurnAt } from '@velmora/core/workflow/run/run-rows';
import { isRunGoing } from '@velmora/core/workflow/run/run-status';
import {
  NOT_REACHED,
  RUN_FAILED,
  RUN_FOUND,
  RUN_LOST,
  RUN_NODE_UNREAD,
  RUN_STOPPED,
  notRunLine,
} from '@velmora/core/workflow/run/run-words';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { EditorStore } from '../editor-store';
import type { NodeSettingsStore } from '../node-form/node-settings-store';
import type { RunSocket } from './run-stream';
import { sendRunStart, startFailureLine } from './start-keys';
import { waitForRunEnd } from './wait-for-run-end';

/** A copy of a workflow has nodes of the same names, so a name alone tells too little. */
export interface NodePlace {
  workflowId: string;
  nodeName: string;
}

interface NodeRunResults {
  /** The node to which the results belong. */
  ranFor: NodePlace | null;
  /** Its work goes on in the background. */
  waiting: boolean;
  /** What went wrong. Empty when nothing did. */
  error: string;
  /** What the turn on screen took in, as one list. */
  inputItems: readonly unknown[];
  inputFiles: LineFiles;
  /** What it gave out, one list for each output line. */
  outputLines: OpenedItems['lines'];
  outputFiles: OpenedItems['files'];
  /** Whether the site kept only the first of these items. */
  truncated: boolean;
  /** Whether these items are those of the turn on screen. */
  itemsRead: 'reading' | 'read' | 'failed';
  hasRun: boolean;
  /** Whether the newest turn worked. */
  succeeded: boolean;
  /** The passes of the node, oldest first. */
  turns: readonly RunNodeRow[];
  /** The number of the turn that was picked. Empty for the newest. */
  picked: string;
}

export interface NodeRunState extends NodeRunResults {
  /** A press is being carried out, for whatever node. */
  running: boolean;

  /**
   * 「儲存並執行」: saves, and runs the open node alone. Returns what the node gave out if it worked and the window
   * still shows it. Pin these items under the name that comes with them, since the save may have renamed the node.
   */
  run(): Promise<NodeRunSuccess | null>;
  pick(turn: string): void;
  /** Call it whenever the window shuts, and when another workflow opens. */
  forget(): void;
}

export interface NodeRunSuccess extends NodePlace {
  lines: OpenedItems['lines'];
  truncated: boolean;
}

export type NodeRunStore = StoreApi<NodeRunState>;

export interface NodeRunParts {
  http: HttpClient;
  editor: EditorStore;
  settings: NodeSettingsStore;
  socketOf(): RunSocket | null;
  /** Writes a run into 「執行紀錄」. */
  remember(run: WorkflowRun): void;
  timers?: Timers;
}

const NO_RESULTS: NodeRunResults = {
  ranFor: null,
  waiting: false,
  error: '',
  inputItems: [],
  inputFiles: [],
  outputLines: NO_ITEMS.lines,
  outputFiles: NO_ITEMS.files,
  truncated: false,
  itemsRead: 'read',
  hasRun: false,
  succeeded: false,
  turns: [],
  picked: '',
};

/** The runs of the window of a node. */
export function createNodeRun({
  http,
  editor,
  settings,
  socketOf,
  remember,
  timers,
}: NodeRunParts): NodeRunStore {
  let stopWaiting = () => {};
  const isShown = ({ workflowId, nodeName }: NodePlace) =>
    editor.getState().workflow?.id === workflowId && settings.getState().openName === nodeName;

  return createStore<NodeRunState>((set, get) => {
    /** Saves, and returns the run of the node once it has ended. Null when there is nothing to draw. */
    const runToItsEnd = async (node: NodePlace): Promise<WorkflowRun | null> => {
      // The window covers the line in which the editor tells what went wrong.
      if (!(await editor.getState().save('run')))
        throw new NodeRunFailure(notRunLine(editor.getState().error));
      const { workflowId, nodeName } = node;
      const run = await sendRunStart(http, {
        // As 「執行節點」 of the canvas names it.
        act: `node ${workflowId} ${nodeName}`,
        version: editor.getState().workflow?.graph_version,
        request: (key) =>
          editor.getState().runSaved((versions) => runNode(http, workflowId, nodeName, key, versions)),
        workflowId,
        onFound(found) {
          remember(found);
          if (isShown(node) && !get().running) set({ ranFor: node, error: RUN_FOUND });
        },
      }).catch((error: unknown) => {
        const line = startFailureLine(error);
        // A newer graph of another window came on the screen, which shut this one.
        if (editor.getState().workflow?.id === workflowId && settings.getState().openName === null)
          editor.getState().showError(line);
        throw new NodeRunFailure(line);
      });
      remember(run);
      if (!isRunGoing(run) || !isShown(node)) return run;

      set({ ...NO_RESULTS, ranFor: node, waiting: true });
      const wait = waitForRunEnd(run.id, socketOf, (id) => readRun(http, id), timers);
      stopWaiting = wait.stop;
      const how = await wait.ended;
      if (how === 'shut') return null;
      if (how === 'lost') throw new NodeRunFailure(RUN_LOST);
      const ended = await readRun(http, run.id);
      remember(ended);
      return ended;
    };

    /** Draws an ended run. Returns what the node gave out if it worked. */
    const take = async (run: WorkflowRun, node: NodePlace): Promise<NodeRunSuccess | null> => {
      if (run.status === 'cancelled') throw new NodeRunFailure(RUN_STOPPED);
      const turns = rowsByNodeOf(run.nodes ?? []).get(node.nodeName) ?? [];
      const newest = turns.at(-1);
      if (!newest) throw new NodeRunFailure(NOT_REACHED);

      const runError = run.status === 'failed' ? run.error || RUN_FAILED : '';
      const error = newest.error || runError;
      set({ ranFor: node, error, turns, picked: '', hasRun: true });
      const row = await show(newest);
      // The window may have shut, or moved on to another node.
      if (get().turns !== turns || !isShown(node) || newest.status !== 'success' || error !== '') return null;
      set({ succeeded: true });
      return { ...node, lines: itemsByLine(row.output_items).lines, truncated: row.is_truncated };
    };

    const turnOnScreen = () => shownTurnAt(get().turns, get().picked);

    /** Reads a turn, and draws it if it is still the one on the screen. */
    const show = async (turn: RunNodeRow) => {
      set({ itemsRead: 'reading' });
      const row = await readRunNode(http, turn.run_id, turn.id).catch((error: unknown) => {
        if (turnOnScreen() === turn) set({ itemsRead: 'failed' });
        throw error;
      });
      const { ranFor } = get();
      if (turnOnScreen() !== turn || !ranFor || !isShown(ranFor)) return row;
      const input = itemsAsOneLine(row.input_items);
      const output = itemsByLine(row.output_items);
      set({
        inputItems: input.lines[0] ?? [],
        inputFiles: input.files[0] ?? [],
        outputLines: output.lines,
        outputFiles: output.files,
        truncated: row.is_truncated,
        itemsRead: 'read',
      });
      return row;
    };

    return {
      ...NO_RESULTS,
      running: false,

      async run() {
        const workflowId = editor.getState().workflow?.id;
        if (get().running || workflowId === undefined) return null;
        // From here on the node is known by the name that the save gives it, whatever the window shows meanwhile.
        const nodeName = settings.getState().apply();
        if (nodeName === null) return null;
        const node = { workflowId, nodeName };

        // The results of an earlier run of this node stay on the screen until the new ones are read.
        const held = isSame(get().ranFor, node) ? {} : NO_RESULTS;
        set({ ...held, ranFor: node, running: true, error: '', succeeded: false });
        try {
          const run = await runToItsEnd(node);
          return run && isShown(node) ? await take(run, node) : null;
        } catch (error) {
          const line =
            error instanceof NodeRunFailure ? error.message : serverMessage(error, RUN_NODE_UNREAD);
          if (isShown(node)) set({ ranFor: node, error: line });
          return null;
        } finally {
          set({ running: false, waiting: false });
        }
      },

      pick(picked) {
        set({ picked });
        const turn = turnOnScreen();
        if (turn) show(turn).catch(() => {});
      },

      forget() {
        stopWaiting();
        set(NO_RESULTS);
      },
    };
  });
}

export interface NodeRunView extends Omit<NodeRunResults, 'ranFor'> {
  running: boolean;
}

/** What the window of a node shows of its runs. For another node than the one that ran, it is empty. */
export function nodeRunFor(
  state: NodeRunResults & { running: boolean },
  node: NodePlace | null,
): NodeRunView {
  const isRanNode = node !== null && isSame(state.ranFor, node);
  const { ranFor: _place, ...results } = isRanNode ? state : { ...NO_RESULTS, running: state.running };
  // Without a pick, the newest turn is on the screen.
  const shown = results.picked || String(results.turns.length || '');
  return { ...results, picked: shown };
}

/** A run that did not come to its items, with the line that the window shows. */
class NodeRunFailure extends Error {}

const isSame = (one: NodePlace | null, other: NodePlace) =>
  one?.workflowId === other.workflowId && one.nodeName === other.nodeName;
