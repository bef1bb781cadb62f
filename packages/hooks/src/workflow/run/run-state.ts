import { siteTimers } from '@velmora/core/time/site-time';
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

/** The state of the run that is being watched. */
export interface RunState {
  run: WorkflowRun | null;
  /** The passes of each node, from old to new. A list is only replaced when one of its passes changes. */
  rowsByNode: RowsByNode;
  /** The items that the events contained, by the id of their row. */
  pushedItems: ReadonlyMap<string, readonly RunItem[]>;
  /** Whether the run was asked to stop. It still finishes the node that is being executed. */
  stopAsked: boolean;
  /** The sentence that says what a retry is waiting for, or an empty text. */
  heldRetry: string;
  /** Whether the run was deleted, or the person may no longer see it. */
  lost: boolean;

  /** Shows a run that was read. */
  watch(run: WorkflowRun): void;
  /** Clears the state. */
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
  pushedItems: new Map(),
  stopAsked: false,
  heldRetry: '',
  lost: false,
} satisfies Partial<RunState>;

export function createRunStateStore(): RunStateStore {
  return createStore<RunState>((set, get) => {
    const ifWatching =
      <Given extends unknown[]>(change: (run: WorkflowRun, ...given: Given) => Partial<RunState>) =>
      (...given: Given) => {
        const { run } = get();
        if (run) set(change(run, ...given));
      };
    // Events may arrive late, so the start of a pass must not overwrite its end.
    const putRow = ifWatching((_run, row: RunNodeRow) => ({ rowsByNode: putTurn(get().rowsByNode, row) }));

    return {
      ...NOTHING,

      watch(run) {
        const held = get();
        const isSame = held.run?.id === run.id;
        set({
          run,
          rowsByNode: withHeldRows(held.rowsByNode, rowsByNodeOf(run.nodes ?? [])),
          pushedItems: isSame ? held.pushedItems : NOTHING.pushedItems,
          stopAsked: isSame && held.stopAsked && isRunGoing(run),
          heldRetry: '',
          lost: false,
        });
      },
      stop: () => set(NOTHING),

      nodeStarted: putRow,
      nodeFinished: putRow,
      nodeItems: ifWatching((_run, rowId: string, items: readonly RunItem[]) => ({
        pushedItems: new Map(get().pushedItems).set(rowId, items),
      })),
      runFinished: ifWatching((run, { status, error }: RunEnding) => ({
        run: { ...run, status, status_label: ownValue(RUN_STATUS_LABELS, status) ?? '', error },
        stopAsked: false,
      })),

      stopping: () => set({ stopAsked: true }),
      stopRefused: () => set({ stopAsked: false }),
      retryWasHeld: ifWatching((_run, heldRetry: string) => ({ heldRetry })),
      runLost: () => set({ ...NOTHING, lost: true }),
    };
  });
}

/** The functions with which `createRunStream` updates the state. */
export interface RunWriter extends Pick<
  RunState,
  'watch' | 'stop' | 'nodeStarted' | 'nodeFinished' | 'nodeItems' | 'runFinished'
> {
  holds(runId: string): boolean;
  /** Whether the run is being executed, and neither queued nor waiting. */
  isExecuting(): boolean;
  /** Whether the run is waiting and will not continue right now, so that it can be read less often. */
  isParked(): boolean;
  lost(): void;
}

export function runWriterOf(store: RunStateStore, now = siteTimers.now): RunWriter {
  const { watch, stop, nodeStarted, nodeFinished, nodeItems, runFinished, runLost } = store.getState();
  const held = () => store.getState();
  return {
    holds: (runId) => held().run?.id === runId,
    isExecuting: () => held().run?.status === ('running' satisfies RunStatus),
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

/**
 * Keeps the lists of nodes whose passes have not changed, so that after a read only the cards of the other nodes are
 * drawn again.
 */
function withHeldRows(held: RowsByNode, fresh: RowsByNode): RowsByNode {
  return new Map(
    [...fresh].map(([name, rows]) => {
      const before = held.get(name);
      return [name, before && holdsSameData(before, rows) ? before : rows];
    }),
  );
}
