import { earlyIds } from '@velmora/core/http/early-ids';
import { serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Timers } from '@velmora/core/time/timers';
import {
  itemsAsOneList,
  itemsByOutput,
  NO_ITEMS,
  type FilesByItem,
  type OpenedItems,
} from '@velmora/core/workflow/run/run-files';
import type { RunNodeRow, WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { readRun, readRunNode, runNode } from '@velmora/core/workflow/run/run-requests';
import { rowsByNodeOf, shownTurnAt } from '@velmora/core/workflow/run/run-rows';
import { isRunGoing } from '@velmora/core/workflow/run/run-status';
import {
  NOT_REACHED,
  RUN_FAILED,
  RUN_LOST,
  RUN_NODE_UNREAD,
  RUN_STOPPED,
  notRunLine,
  startFailureLine,
} from '@velmora/core/workflow/run/run-words';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { EditorStore } from '../editor-store';
import type { NodeSettingsStore } from '../node-form/node-settings-store';
import type { RunSocket } from './run-stream';
import { waitForRunEnd } from './wait-for-run-end';

/** Identifies a node. The name is not enough, because a copy of a workflow has nodes with the same names. */
export interface NodePlace {
  workflowId: string;
  nodeName: string;
}

interface NodeRunResults {
  /** The node to which the results belong. */
  ranFor: NodePlace | null;
  /** Whether the node is still working in the background. */
  waiting: boolean;
  /** The error message, or an empty text. */
  error: string;
  /** The input items of the shown pass, as one list. */
  inputItems: readonly unknown[];
  inputFiles: FilesByItem;
  /** The output items of the shown pass, with one list for each output. */
  outputItemLists: OpenedItems['itemLists'];
  outputFiles: OpenedItems['files'];
  /** Whether the site has stored only the first items. */
  truncated: boolean;
  /** Whether the items of the shown pass have been read. */
  itemsRead: 'reading' | 'read' | 'failed';
  hasRun: boolean;
  /** Whether the newest pass was successful. */
  succeeded: boolean;
  /** The passes of the node, from old to new. */
  turns: readonly RunNodeRow[];
  /** The number of the chosen pass, or empty for the newest. */
  picked: string;
}

export interface NodeRunState extends NodeRunResults {
  /** Whether a run is being started or is running, for any node. */
  running: boolean;

  /**
   * 「儲存並執行」: saves the workflow and runs only the open node. Returns its output if the run was successful and the node
   * is still open. The result contains the node's name, because it may have been renamed by the save.
   */
  run(): Promise<NodeRunSuccess | null>;
  pick(turn: string): void;
  /** Must be called when the node is closed, and when another workflow is opened. */
  forget(): void;
}

export interface NodeRunSuccess extends NodePlace {
  itemLists: OpenedItems['itemLists'];
  truncated: boolean;
}

export type NodeRunStore = StoreApi<NodeRunState>;

export interface NodeRunParts {
  http: HttpClient;
  editor: EditorStore;
  settings: NodeSettingsStore;
  socketOf(): RunSocket | null;
  /** Adds a run to 「執行紀錄」. */
  remember(run: WorkflowRun): void;
  /** Reads 「執行紀錄」 again if the run may have started although this error says that no response arrived. */
  rereadAfter(error: unknown): void;
  timers?: Timers;
}

const NO_RESULTS: NodeRunResults = {
  ranFor: null,
  waiting: false,
  error: '',
  inputItems: [],
  inputFiles: [],
  outputItemLists: NO_ITEMS.itemLists,
  outputFiles: NO_ITEMS.files,
  truncated: false,
  itemsRead: 'read',
  hasRun: false,
  succeeded: false,
  turns: [],
  picked: '',
};

/** Runs the open node and provides the results. */
export function createNodeRun({
  http,
  editor,
  settings,
  socketOf,
  remember,
  rereadAfter,
  timers,
}: NodeRunParts): NodeRunStore {
  let stopWaiting = () => {};
  /** The run to which `turns` belong. */
  let runOfTurns = '';
  const isShown = ({ workflowId, nodeName }: NodePlace) =>
    editor.getState().isOpen(workflowId) && settings.getState().openName === nodeName;

  return createStore<NodeRunState>((set, get) => {
    /**
     * Saves the workflow, runs the node and returns the run once it has ended. If the node is closed meanwhile, returns
     * null or the unfinished run.
     */
    const runToItsEnd = async (node: NodePlace): Promise<WorkflowRun | null> => {
      const { workflow, tellRefusal } = editor.getState();
      // The open node covers the place where the editor shows its errors, so the error is repeated here.
      if (!(await editor.getState().save('run')))
        throw new NodeRunFailure(notRunLine(editor.getState().error));
      const { workflowId, nodeName } = node;
      const run = await runNode(http, workflowId, nodeName).catch((error: unknown) => {
        rereadAfter(error);
        const line = startFailureLine(error);
        if (workflow && !isShown(node)) tellRefusal(workflow, line);
        throw new NodeRunFailure(line);
      });
      remember(run);
      if (!isRunGoing(run) || !isShown(node)) return run;

      set({ ...NO_RESULTS, ranFor: node, waiting: true });
      const wait = waitForRunEnd(run.id, socketOf, (id) => readRun(http, id), timers);
      stopWaiting = wait.stop;
      const how = await wait.ended;
      if (how === 'stopped') return null;
      if (how === 'lost') throw new NodeRunFailure(RUN_LOST);
      const ended = await readRun(http, run.id);
      remember(ended);
      return ended;
    };

    /** Shows an ended run. Returns the output of the node if it was successful. */
    const showEndedRun = async (run: WorkflowRun, node: NodePlace): Promise<NodeRunSuccess | null> => {
      if (run.status === 'cancelled') throw new NodeRunFailure(RUN_STOPPED);
      const turns = rowsByNodeOf(run.nodes ?? []).get(node.nodeName) ?? [];
      const newest = turns.at(-1);
      if (!newest) throw new NodeRunFailure(NOT_REACHED);

      const runError = run.status === 'failed' ? run.error || RUN_FAILED : '';
      const error = newest.error || runError;
      runOfTurns = run.id;
      set({ ranFor: node, error, turns, picked: '', hasRun: true });
      const row = await show(newest);
      // The node may have been closed, or another one may be open.
      if (get().turns !== turns || !isShown(node) || newest.status !== 'success' || error !== '') return null;
      set({ succeeded: true });
      return { ...node, itemLists: itemsByOutput(row.output_items).itemLists, truncated: row.is_truncated };
    };

    const turnOnScreen = () => shownTurnAt(get().turns, get().picked);

    /** Reads a pass, and shows it if it is still the chosen one. */
    const show = async (turn: RunNodeRow) => {
      set({ itemsRead: 'reading' });
      const row = await readRunNode(http, runOfTurns, turn.id).catch((error: unknown) => {
        if (turnOnScreen() === turn) set({ itemsRead: 'failed' });
        throw error;
      });
      const { ranFor } = get();
      if (turnOnScreen() !== turn || !ranFor || !isShown(ranFor)) return row;
      const input = itemsAsOneList(row.input_items);
      const output = itemsByOutput(row.output_items);
      set({
        inputItems: input.itemLists[0] ?? [],
        inputFiles: input.files[0] ?? [],
        outputItemLists: output.itemLists,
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
        // From here on, the name under which the node was saved is used, even if another node is opened meanwhile.
        const nodeName = settings.getState().apply();
        if (nodeName === null) return null;
        const node = { workflowId, nodeName };

        // The results of an earlier run of this node stay visible until the new ones have been read, or until the site
        // says that this run is still going.
        const held = isSame(get().ranFor, node) ? {} : NO_RESULTS;
        set({ ...held, ranFor: node, running: true, error: '', succeeded: false });
        try {
          const run = await runToItsEnd(node);
          return run && isShown(node) ? await showEndedRun(run, node) : null;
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

/** What the open node shows of its runs. Empty if the results belong to another node. */
export function nodeRunFor(
  state: NodeRunResults & { running: boolean },
  node: NodePlace | null,
): NodeRunView {
  const isRanNode = node !== null && isSame(state.ranFor, node);
  const { ranFor: _place, ...results } = isRanNode ? state : { ...NO_RESULTS, running: state.running };
  // If no pass was chosen, the newest one is shown.
  const shown = results.picked || String(results.turns.length || '');
  return { ...results, picked: shown };
}

/** Thrown if the node did not run, or if its run has no items to show. The message is shown to the person. */
class NodeRunFailure extends Error {}

/** A new workflow gets its id from the site later, perhaps while the node runs. */
const isSame = (one: NodePlace | null, other: NodePlace) =>
  one?.nodeName === other.nodeName && earlyIds.firstId(one.workflowId) === earlyIds.firstId(other.workflowId);
