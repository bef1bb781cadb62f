import { serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { isFilledText } from '@velmora/core/is-filled-text';
import type { Timers } from '@velmora/core/time/timers';
import {
  itemsAsOneLine,
  itemsByLine,
  NO_ITEMS,
  type OpenedItems,
} from '@velmora/core/workflow/run/run-files';
import type { RunNodeRow, WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { readRun, readRunNode, runNode } from '@velmora/core/workflow/run/run-requests';
import { rowsByNodeOf, shownTurnAt } from '@velmora/core/workflow/run/run-rows';
import { isRunGoing } from '@velmora/core/workflow/run/run-status';
import { NODE_RUN_WORDS, RUN_FAILED, RUN_LOST, RUN_NODE_UNREAD } from '@velmora/core/workflow/run/run-words';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { EditorStore } from '../editor-store';
import type { NodeSettingsStore } from '../node-form/node-settings-store';
import type { RunSocket } from './run-stream';
import { createStartKeys, startFailureLine } from './start-keys';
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
  input: OpenedItems;
  /** What it gave out, by output line. */
  output: OpenedItems;
  /** Whether the site kept only the first of these items. */
  truncated: boolean;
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
  input: NO_ITEMS,
  output: NO_ITEMS,
  truncated: false,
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
  const keys = createStartKeys();
  let stopWaiting = () => {};
  const isShown = ({ workflowId, nodeName }: NodePlace) =>
    editor.getState().workflow?.id === workflowId && settings.getState().openName === nodeName;

  return createStore<NodeRunState>((set, get) => {
    /** Saves, and returns the run of the node once it has ended. Null when there is nothing to draw. */
    const runToItsEnd = async (node: NodePlace): Promise<WorkflowRun | null> => {
      if (!(await editor.getState().save())) throw new NodeRunFailure(NODE_RUN_WORDS.notSaved);
      const { workflowId, nodeName } = node;
      const act = `${workflowId} ${nodeName}`;
      const run = await keys
        .send(act, editor.getState().workflow, (key) => runNode(http, workflowId, nodeName, key))
        .catch((error: unknown) => {
          throw new NodeRunFailure(startFailureLine(error));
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

    const take = async (run: WorkflowRun, node: NodePlace) => {
      if (run.status === 'cancelled') throw new NodeRunFailure(NODE_RUN_WORDS.stopped);
      const turns = rowsByNodeOf(run.nodes ?? []).get(node.nodeName) ?? [];
      const newest = turns.at(-1);
      const ownError = newest?.error ?? (newest ? '' : NODE_RUN_WORDS.notReached);
      const runError = isFilledText(run.error) ? run.error : RUN_FAILED;
      const error = ownError || (run.status === 'failed' ? runError : '');
      if (!newest) throw new NodeRunFailure(error);

      set({ ranFor: node, error, turns, picked: '', hasRun: true, succeeded: false });
      await show();
      if (newest.status === 'success' && error === '' && get().turns === turns) set({ succeeded: true });
    };

    /** Reads and draws the turn on screen. */
    const show = async () => {
      const { ranFor, turns, picked } = get();
      const turn = shownTurnAt(turns, picked);
      if (!ranFor || !turn) return;
      const row = await readRunNode(http, turn.run_id, turn.id);
      const now = get();
      if (!isShown(ranFor) || now.turns !== turns || shownTurnAt(now.turns, now.picked) !== turn) return;
      set({
        input: itemsAsOneLine(row.input_items),
        output: itemsByLine(row.output_items),
        truncated: row.is_truncated,
      });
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
          if (run && isShown(node)) await take(run, node);
        } catch (error) {
          const line =
            error instanceof NodeRunFailure ? error.message : serverMessage(error, RUN_NODE_UNREAD);
          if (isShown(node)) set({ ranFor: node, error: line });
        } finally {
          set({ running: false, waiting: false });
        }
        const { ranFor, succeeded, output, truncated } = get();
        if (!succeeded || !isShown(node) || !isSame(ranFor, node)) return null;
        return { ...node, lines: output.lines, truncated };
      },

      pick(picked) {
        set({ picked });
        show().catch(() => {});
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
  { ranFor, running, ...results }: NodeRunResults & Pick<NodeRunState, 'running'>,
  node: NodePlace | null,
): NodeRunView {
  const { ranFor: _none, ...nothing } = NO_RESULTS;
  const { waiting, error, input, output, truncated, hasRun, succeeded, turns, picked } =
    node && isSame(ranFor, node) ? results : nothing;
  // Without a pick, the newest turn is on the screen.
  const shown = picked || (turns.length > 0 ? String(turns.length) : '');
  return { running, waiting, error, input, output, truncated, hasRun, succeeded, turns, picked: shown };
}

/** A run that did not come to its items, with the line that the window shows. */
class NodeRunFailure extends Error {}

const isSame = (one: NodePlace | null, other: NodePlace) =>
  one?.workflowId === other.workflowId && one.nodeName === other.nodeName;
