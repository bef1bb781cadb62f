import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { ownValue } from '@velmora/core/value/own-value';
import type { RunFinishedEvent } from '@velmora/core/workflow/run/run-channel';
import type { RunItem, RunNodeRow, WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { putTurn, rowsByNodeOf, type RowsByNode } from '@velmora/core/workflow/run/run-rows';
import {
  isRunGoing,
  isRunParked,
  RUN_STATUS_LABELS,
  type RunStatus,
} from '@velmora/core/workflow/run/run-status';
import { createStore, type StoreApi } from 'zustand/vanilla';

export type RunEnding = Pick<RunFinishedEvent, 'status' | 'error'>;

/** The one run that is being watched. */
export interface RunState {
  run: WorkflowRun | null;
  /** The passes of each node, oldest first. The list of a node changes only when something of that node has. */
  rowsByNode: RowsByNode;
  /** The items that came with the events, by the id of their row. */
  given: ReadonlyMap<string, readonly RunItem[]>;
  /** A stop was sent, and the run goes on until the node that works now has ended. */
  stopAsked: boolean;
  /** What a retry waits for. Empty when none does. */
  heldRetry: string;
  /** The run was deleted, or is no longer the person's to see. */
  lost: boolean;

  /** Takes a run as it was read. */
  watch(run: WorkflowRun): void;
  /** Watches nothing any more. */
  stop(): void;
  nodeStarted(row: RunNodeRow): void;
  nodeFinished(row: RunNodeRow): void;
  nodeItems(rowId: string, items: readonly RunItem[]): void;
  runFinished(ending: RunEnding): void;
  stopping(): void;
  stopRefused(): void;
  retryWasHeld(message: string): void;
  runLost(): void;
}

export type RunStateStore = StoreApi<RunState>;

const NOTHING = {
  run: null,
  rowsByNode: new Map(),
  given: new Map(),
  stopAsked: false,
  heldRetry: '',
  lost: false,
} satisfies Partial<RunState>;

export function createRunStateStore(): RunStateStore {
  return createStore<RunState>((set, get) => {
    const whileHeld =
      <Given extends unknown[]>(change: (run: WorkflowRun, ...given: Given) => Partial<RunState>) =>
      (...given: Given) => {
        const { run } = get();
        if (run) set(change(run, ...given));
      };
    // Events may come late, so neither the start of a pass nor its wait takes back its end.
    const putRow = whileHeld((_run, row: RunNodeRow) => ({ rowsByNode: putTurn(get().rowsByNode, row) }));

    return {
      ...NOTHING,

      watch(run) {
        const held = get();
        const isSame = held.run?.id === run.id;
        set({
          run,
          rowsByNode: withHeldRows(held.rowsByNode, rowsByNodeOf(run.nodes ?? [])),
          given: isSame ? held.given : NOTHING.given,
          stopAsked: isSame && held.stopAsked && isRunGoing(run),
          heldRetry: '',
          lost: false,
        });
      },
      stop: () => set(NOTHING),

      nodeStarted: putRow,
      nodeFinished: putRow,
      nodeItems: whileHeld((_run, rowId: string, items: readonly RunItem[]) => ({
        given: new Map(get().given).set(rowId, items),
      })),
      runFinished: whileHeld((run, { status, error }: RunEnding) => ({
        run: { ...run, status, status_label: ownValue(RUN_STATUS_LABELS, status) ?? '', error },
        stopAsked: false,
      })),

      stopping: () => set({ stopAsked: true }),
      stopRefused: () => set({ stopAsked: false }),
      retryWasHeld: whileHeld((_run, heldRetry: string) => ({ heldRetry })),
      runLost: () => set({ ...NOTHING, lost: true }),
    };
  });
}

/** What following a run may do to the state. */
export interface RunWriter extends Pick<
  RunState,
  'watch' | 'stop' | 'nodeStarted' | 'nodeFinished' | 'nodeItems' | 'runFinished'
> {
  holds(runId: string): boolean;
  /** Whether the run is held as one that works now, and neither queues nor waits. */
  isAtWork(): boolean;
  /** Whether nothing will happen in the run for now. */
  isParked(): boolean;
  lost(): void;
}

export function runWriterOf(store: RunStateStore, now: () => number = Date.now): RunWriter {
  const { watch, stop, nodeStarted, nodeFinished, nodeItems, runFinished, runLost } = store.getState();
  const held = () => store.getState();
  return {
    holds: (runId) => held().run?.id === runId,
    isAtWork: () => held().run?.status === ('running' satisfies RunStatus),
    isParked() {
      const { run, stopAsked } = held();
      return run !== null && !stopAsked && isRunParked(run, now());
    },
    watch,
    stop,
    nodeStarted,
    nodeFinished,
    nodeItems,
    runFinished,
    lost: runLost,
  };
}

/** Keeps the list of each node whose passes did not change, so that a read draws only the other cards again. */
function withHeldRows(held: RowsByNode, fresh: RowsByNode): RowsByNode {
  return new Map(
    [...fresh].map(([name, rows]) => {
      const before = held.get(name);
      return [name, before && holdsSameData(before, rows) ? before : rows];
    }),
  );
}
