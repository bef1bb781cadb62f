import { createOneReadAtATime } from '@velmora/core/async/one-read-at-a-time';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { SUBSCRIBED_EVENT, type CollabSocket } from '@velmora/core/web/collab/collab-socket';
import { channelOf, RUN_EVENTS, runEventShapes } from '@velmora/core/workflow/run/run-channel';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { isRunUnreadable } from '@velmora/core/workflow/run/run-requests';
import { isRunGoing } from '@velmora/core/workflow/run/run-status';
import * as v from 'valibot';
import type { RunEnding, RunWriter } from './run-state';

/** How long the channel of a going run may be silent before the run is read instead. */
export const QUIET_MS = 5000;
/** The pace of the reads of a run whose events do not come. */
export const POLL_MS = 2000;
/** The pace while the run waits for something that may take days. */
export const PARKED_POLL_MS = 60_000;

export type RunSocket = Pick<CollabSocket, 'join' | 'leave'>;

export interface RunStream {
  /** Follows a run until it ends, and leaves the one before. Resolves once the first read has settled. */
  watch(runId: string): Promise<void>;
  /** Watches nothing any more. */
  leave(): void;
}

/**
 * Keeps the state of the watched run up to date: by the events of its channel, and by reads wherever those may be
 * missing.
 *
 *     watch ── join the channel ── read ──┬── events write at once ──────┬── .run.finished ── read ── leave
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
  /** Something happened that only a read can tell. */
  let owesRead = true;
  let askedAt = timers.now();
  let heardAt = timers.now();
  let ending: RunEnding | null = null;
  /** What the events wrote while a read is out. Its response may be older than they are. */
  let writtenSince: (() => void)[] | null = null;

  let settleFirstRead = () => {};
  const firstRead = new Promise<void>((resolve) => (settleFirstRead = resolve));

  const leave = () => {
    if (isLeft) return;
    isLeft = true;
    reads.stop();
    stopLooking();
    socket?.leave(channelOf(runId));
    settleFirstRead();
  };

  const take = (run: WorkflowRun) => {
    writer.watch(run);
    if (!isRunGoing(run)) return leave();
    for (const write of writtenSince ?? []) write();
    // The site may tell the end of a run before its reads do.
    if (ending) writer.runFinished(ending);
    owesRead = ending !== null;
  };

  const reads = createOneReadAtATime(async () => {
    askedAt = timers.now();
    writtenSince = [];
    const run = await fetchRun(runId).catch((error: unknown) => {
      // Any other failure leaves the state as it is. The next look reads again.
      if (!isLeft && isRunUnreadable(error)) {
        leave();
        writer.lost();
      }
      return null;
    });
    if (run && !isLeft) take(run);
    writtenSince = null;
    settleFirstRead();
  });
  const readAgain = () => {
    owesRead = true;
    reads.ask();
  };

  /** No event tells that a queued or waiting run goes on. Without a read it would keep those words. */
  const readIfItGoesOn = () => {
    if (writer.holds(runId) && !writer.isAtWork()) readAgain();
  };

  const isReadDue = () => {
    const pace = writer.isParked() && !owesRead ? PARKED_POLL_MS : POLL_MS;
    if (writtenSince !== null || timers.now() - askedAt < pace) return false;
    return owesRead || socket === null || timers.now() - heardAt >= QUIET_MS;
  };
  const look = () => {
    if (isReadDue()) reads.ask();
    return timers.after(POLL_MS, () => (stopLooking = look()));
  };

  /** Hears an event of this run. A late one may belong to the run before. */
  const listen = <Shape extends v.GenericSchema<unknown, { run_id: string }>>(
    event: string,
    shape: Shape,
    write: (body: v.InferOutput<Shape>) => void,
    react?: (body: v.InferOutput<Shape>) => void,
  ) =>
    channel?.listen<object | null>(event, (sent) => {
      const body = v.safeParse(shape, { run_id: runId, ...sent });
      if (isLeft || (body.success && body.output.run_id !== runId)) return;
      heardAt = timers.now();
      if (!body.success) return readAgain();

      const writeBody = () => write(body.output);
      if (writer.holds(runId)) writeBody();
      writtenSince?.push(writeBody);
      react?.(body.output);
    });

  const channel = socket?.join(channelOf(runId));
  // Whatever the site sent before it let this window in, also after a lost connection, never arrives.
  channel?.listen(SUBSCRIBED_EVENT, () => !isLeft && readAgain());
  listen(RUN_EVENTS.started, runEventShapes.started, () => {}, readIfItGoesOn);
  listen(RUN_EVENTS.nodeStarted, runEventShapes.node, writer.nodeStarted, readIfItGoesOn);
  listen(RUN_EVENTS.node, runEventShapes.node, writer.nodeFinished, ({ status }) => {
    if (status === 'waiting') readAgain();
  });
  listen(RUN_EVENTS.nodeItems, runEventShapes.nodeItems, ({ node_id: rowId, items }) =>
    writer.nodeItems(rowId, items),
  );
  listen(RUN_EVENTS.finished, runEventShapes.finished, writer.runFinished, (told) => {
    ending = told;
    readAgain();
  });

  let stopLooking = look();
  reads.ask();
  return { firstRead, leave };
}
