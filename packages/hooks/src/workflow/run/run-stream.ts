import { createOneReadAtATime } from '@velmora/core/async/one-read-at-a-time';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { SUBSCRIBED_EVENT, type CollabSocket } from '@velmora/core/web/collab/collab-socket';
import { channelOf, RUN_EVENTS, runEventShapes } from '@velmora/core/workflow/run/run-channel';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { isRunUnreadable } from '@velmora/core/workflow/run/run-requests';
import { isRunGoing } from '@velmora/core/workflow/run/run-status';
import * as v from 'valibot';
import type { RunEnding, RunWriter } from './run-state';

/** If no event has arrived for this time, a running run is read instead. */
export const QUIET_MS = 5000;
/** The interval between reads if there are no events. */
export const POLL_MS = 2000;
/** The interval while the run waits for something that may take days. */
export const PARKED_POLL_MS = 60_000;

export type RunSocket = Pick<CollabSocket, 'join' | 'leave'>;

export interface RunStream {
  /**
   * Follows a run until it ends, instead of the previous one. Resolves after the first read, or when the run is no
   * longer followed.
   */
  watch(runId: string): Promise<void>;
  /** Stops following and clears the state of the run. */
  leave(): void;
}

/**
 * Keeps the state of the watched run up to date with the events of its channel, and with reads when events may be
 * missing.
 *
 *     watch ── join the channel ── read ──┬── apply events at once ──────┬── .run.finished ── read ── leave
 *                                         └── silent, or no socket: read ┘
 */
export function createRunStream(
  writer: RunWriter,
  socketOf: () => RunSocket | null,
  fetchRun: (runId: string) => Promise<WorkflowRun>,
  timers: Timers = systemTimers,
): RunStream {
  let leaveRun = () => {};
  return {
    watch(runId) {
      leaveRun();
      const { firstRead, leave } = followRun(runId, { writer, socket: socketOf(), fetchRun, timers });
      leaveRun = leave;
      return firstRead;
    },
    leave() {
      leaveRun();
      writer.stop();
    },
  };
}

interface FollowParts {
  writer: RunWriter;
  socket: RunSocket | null;
  fetchRun(runId: string): Promise<WorkflowRun>;
  timers: Timers;
}

function followRun(runId: string, { writer, socket, fetchRun, timers }: FollowParts) {
  let isLeft = false;
  /** Whether something has happened that requires a read. */
  let needsRead = true;
  let askedAt = timers.now();
  let receivedAt = timers.now();
  let ending: RunEnding | null = null;
  /**
   * The changes from events that arrived during the running read. They are made again after it, because its response
   * may be older.
   */
  let writtenSince: (() => void)[] | null = null;

  let settleFirstRead = () => {};
  const firstRead = new Promise<void>((resolve) => (settleFirstRead = resolve));

  const leave = () => {
    if (isLeft) return;
    isLeft = true;
    reads.stop();
    stopPolling();
    socket?.leave(channelOf(runId));
    settleFirstRead();
  };

  const applyRead = (run: WorkflowRun) => {
    writer.watch(run);
    if (!isRunGoing(run)) return leave();
    for (const write of writtenSince ?? []) write();
    // An event may report the end of a run before a read does.
    if (ending) writer.runFinished(ending);
    needsRead = ending !== null;
  };

  const reads = createOneReadAtATime(async () => {
    askedAt = timers.now();
    writtenSince = [];
    const run = await fetchRun(runId).catch((error: unknown) => {
      // After other failures the state is kept, and the next read tries again.
      if (!isLeft && isRunUnreadable(error)) {
        leave();
        writer.lost();
      }
      return null;
    });
    if (run && !isLeft) applyRead(run);
    writtenSince = null;
    settleFirstRead();
  });
  const readAgain = () => {
    needsRead = true;
    reads.ask();
  };

  /** Events do not contain the status of a queued or waiting run that continues, so the run must be read. */
  const readIfContinued = () => {
    if (writer.holds(runId) && !writer.isExecuting()) readAgain();
  };

  /** Somebody may set the clock back. Without `abs`, the run would then not be read for hours. */
  const msSince = (time: number) => Math.abs(timers.now() - time);
  const isReadDue = () => {
    const interval = writer.isParked() && !needsRead ? PARKED_POLL_MS : POLL_MS;
    if (writtenSince !== null || msSince(askedAt) < interval) return false;
    return needsRead || socket === null || msSince(receivedAt) >= QUIET_MS;
  };
  const poll = () => {
    if (isReadDue()) reads.ask();
    return timers.after(POLL_MS, () => (stopPolling = poll()));
  };

  /** Handles an event if it belongs to this run, because late events of the previous one may arrive. */
  const listen = <Shape extends v.GenericSchema<unknown, { run_id: string }>>(
    event: string,
    shape: Shape,
    write: (body: v.InferOutput<Shape>) => void,
    react?: (body: v.InferOutput<Shape>) => void,
  ) =>
    channel?.listen<object | null>(event, (sent) => {
      const body = v.safeParse(shape, { run_id: runId, ...sent });
      if (isLeft || (body.success && body.output.run_id !== runId)) return;
      receivedAt = timers.now();
      if (!body.success) return readAgain();

      const writeBody = () => write(body.output);
      if (writer.holds(runId)) writeBody();
      writtenSince?.push(writeBody);
      react?.(body.output);
    });

  const channel = socket?.join(channelOf(runId));
  // Events from before this window was subscribed are lost, also after a lost connection, so the run is read again.
  channel?.listen(SUBSCRIBED_EVENT, () => !isLeft && readAgain());
  listen(RUN_EVENTS.started, runEventShapes.started, () => {}, readIfContinued);
  listen(RUN_EVENTS.nodeStarted, runEventShapes.node, writer.nodeStarted, readIfContinued);
  listen(RUN_EVENTS.node, runEventShapes.node, writer.nodeFinished, ({ status }) => {
    if (status === 'waiting') readAgain();
  });
  listen(RUN_EVENTS.nodeItems, runEventShapes.nodeItems, ({ node_id: rowId, items }) =>
    writer.nodeItems(rowId, items),
  );
  listen(RUN_EVENTS.finished, runEventShapes.finished, writer.runFinished, (event) => {
    ending = event;
    readAgain();
  });

  let stopPolling = poll();
  reads.ask();
  return { firstRead, leave };
}
