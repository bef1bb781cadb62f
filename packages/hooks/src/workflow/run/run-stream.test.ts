/*
 * Drives the run stream by hand: a fake clock, a queue of reads that each test answers or fails
 * itself, and a fake socket room that sends events. The stream writes into a real run state store,
 * so the tests check the visible state, the number of reads and the joined channels. Reads are
 * numbered in the order they were asked, across all watches of one setup, so every extra read
 * shifts the later indexes. The last test uses the same parts for waiting on a run without a
 * stream.
 */
import { HttpError } from '@velmora/core/http/http-client';
import { SUBSCRIBED_EVENT } from '@velmora/core/web/collab/collab-socket';
import { channelOf, RUN_EVENTS } from '@velmora/core/workflow/run/run-channel';
import type { RunNodeStatus } from '@velmora/core/workflow/run/run-node-status';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { handRunSocket } from '@velmora/test-kit/workflow/hand-run-socket';
import { runTurn, workflowRun } from '@velmora/test-kit/workflow/run-records';
import { expect, it } from 'vitest';
import { createRunStateStore, runWriterOf } from './run-state';
import { createRunStream, PARKED_POLL_MS, POLL_MS, QUIET_MS } from './run-stream';
import { waitForRunEnd } from './wait-for-run-end';

function openStream({ hasSocket = true } = {}) {
  let setBackMs = 0;
  const hand = createHandTimers();
  // Only `now()` is set back. Scheduled callbacks still fire by the hand clock, so polling goes on
  // while the measured times jump.
  const timers = { ...hand, now: () => hand.now() - setBackMs };
  const reads = handCalls<[runId: string], WorkflowRun>();
  const room = handRunSocket();
  const state = createRunStateStore();
  const socketOf = () => (hasSocket ? room.socket : null);
  const stream = createRunStream(runWriterOf(state, timers.now), socketOf, reads, timers);
  const now = () => state.getState();
  return {
    timers,
    setClockBack: (ms: number) => void (setBackMs += ms),
    reads,
    room,
    state,
    stream,
    now,
    socketOf,
    statusOf: (name: string) =>
      now()
        .rowsByNode.get(name)
        ?.map(({ status }) => status),
    // A `running` status goes out as the node-started event and any other as the node event,
    // because the stream reacts differently to the two.
    tellNode: (name: string, status: RunNodeStatus) =>
      room.send('r', status === 'running' ? RUN_EVENTS.nodeStarted : RUN_EVENTS.node, runTurn(name, status)),
  };
}

it('shows the end of a run even if the connection was lost at that moment', async () => {
  const { timers, reads, stream, now, tellNode, room } = openStream();
  void stream.watch('r');
  await reads.at(0).answer(workflowRun('running'));
  await timers.pass(QUIET_MS - 1000);
  tellNode('取資料', 'running');
  await timers.pass(QUIET_MS - 1000);
  expect(reads.calls).toHaveLength(1);

  // The event at 4000 ms restarted the quiet time. The polls at 6000 and 8000 see 2000 and 4000 ms
  // of silence, and the one at 10000 sees 6000, which exceeds `QUIET_MS`.
  await timers.pass(POLL_MS);
  expect(reads.calls).toHaveLength(2);
  await reads.at(1).answer(workflowRun('success', { status_label: '成功了' }));
  expect(now().run).toMatchObject({ status: 'success', status_label: '成功了' });
  expect(room.joined()).toEqual([]);
  await timers.pass(PARKED_POLL_MS);
  expect(reads.calls).toHaveLength(2);
});

it('reads at once when the connection returns, and when a waiting run continues', async () => {
  const { reads, stream, room, tellNode } = openStream();
  void stream.watch('r');
  await reads.at(0).answer(workflowRun('running'));
  tellNode('取資料', 'running');
  expect(reads.calls).toHaveLength(1);
  room.send('r', SUBSCRIBED_EVENT, {});
  expect(reads.calls).toHaveLength(2);
  await reads.at(1).answer(workflowRun('waiting'));
  // A node that starts while the stored run is not executing means that the run has continued. The
  // event lacks the new run status, so a read must fetch it.
  tellNode('寄信', 'running');
  expect(reads.calls).toHaveLength(3);
});

it('keeps what the events contained while an older read was running', async () => {
  const { reads, stream, statusOf, tellNode, room, now } = openStream();
  void stream.watch('r');
  // The store does not hold the run yet, so this event is only queued and is applied once the
  // first response is in.
  tellNode('取資料', 'success');
  room.send('r', RUN_EVENTS.nodeItems, { run_id: 'r', node_id: '取資料-1', items: [{ json: { a: 1 } }] });
  await reads.at(0).answer(workflowRun('running'));
  expect(statusOf('取資料')).toEqual(['success']);
  expect(now().pushedItems.get('取資料-1')).toEqual([{ json: { a: 1 }, line: 0 }]);

  // A node that starts waiting triggers a read by itself. The two events after it arrive during
  // that read.
  tellNode('子工作流', 'waiting');
  expect(reads.calls).toHaveLength(2);
  tellNode('子工作流', 'success');
  room.send('r', RUN_EVENTS.finished, { run_id: 'r', status: 'success' });
  // This older response still says `waiting` for the run and the node. The queued changes are made
  // again on top of it, so neither falls back.
  await reads.at(1).answer(workflowRun('waiting', { nodes: [runTurn('子工作流', 'waiting')] }));
  expect([statusOf('子工作流'), now().run?.status, now().run?.status_label]).toEqual([
    ['success'],
    'success',
    '成功',
  ]);
  // The last read contains values that no event contains.
  await reads.at(2).answer(workflowRun('success', { warning: '快到上限了' }));
  expect(now().run?.warning).toBe('快到上限了');
  expect(room.joined()).toEqual([]);
});

it('after an event has reported the end, reads until the response has it too, even if the clock is set back', async () => {
  const { timers, setClockBack, reads, stream, room, now } = openStream();
  void stream.watch('r');
  await reads.at(0).answer(workflowRun('running'));
  room.send('r', RUN_EVENTS.finished, { run_id: 'r', status: 'failed', error: '壞了' });
  // The response is behind the event, so the reported end stays visible and another read remains
  // necessary.
  await reads.at(1).answer(workflowRun('running'));
  expect(now().run).toMatchObject({ status: 'failed', status_label: '失敗', error: '壞了' });
  await timers.pass(POLL_MS);
  await reads.at(2).fail();
  setClockBack(3_600_000);
  // The clock now shows almost an hour before the last read. A signed difference would be negative
  // and block polling for that long; the absolute one is far above `POLL_MS`.
  await timers.pass(POLL_MS);
  await reads.at(3).answer(workflowRun('failed', { status_label: '失敗' }));
  await timers.pass(PARKED_POLL_MS);
  expect(reads.calls).toHaveLength(4);
});

it('ignores the events of another run, and reads again after an invalid one', async () => {
  const { reads, stream, room, statusOf, now } = openStream();
  void stream.watch('r');
  await reads.at(0).answer(workflowRun('running'));
  room.send('r', RUN_EVENTS.node, { ...runTurn('取資料', 'success'), run_id: 'other' });
  room.send('r', RUN_EVENTS.finished, { run_id: 'other', status: 'success' });
  expect([statusOf('取資料'), now().run?.status, reads.calls.length]).toEqual([undefined, 'running', 1]);
  room.send('r', RUN_EVENTS.node, runTurn('取資料', 'success'));
  expect(statusOf('取資料')).toEqual(['success']);
  // An empty body gets the run id of the channel but fails the shape check. What it should have
  // said is unknown, so the run is read.
  room.send('r', RUN_EVENTS.node, null);
  expect(reads.calls).toHaveLength(2);
});

it('reads every two seconds without a socket, and rarely while the run waits', async () => {
  const { timers, reads, stream, state } = openStream({ hasSocket: false });
  void stream.watch('r');
  await reads.at(0).fail();
  await timers.pass(POLL_MS);
  await reads.at(1).answer(workflowRun('running'));
  await timers.pass(POLL_MS);
  // The next read does not begin before the last one has ended.
  await timers.pass(POLL_MS * 3);
  expect(reads.calls).toHaveLength(3);
  // The parked interval counts from when this read was asked, at 4000 ms, not from its response at
  // 10000.
  await reads.at(2).answer(workflowRun('waiting'));
  await timers.pass(PARKED_POLL_MS / 2);
  expect(reads.calls).toHaveLength(3);
  // Only 38 seconds have passed since the last read was asked at the next poll, so the fourth read
  // shows that the short interval applies again.
  state.getState().stopping();
  await timers.pass(POLL_MS);
  expect(reads.calls).toHaveLength(4);
});

it('ignores what arrives for a run that is no longer watched, even if it is watched again', async () => {
  const { timers, reads, stream, now, room } = openStream();
  void stream.watch('r');
  const again = stream.watch('r');
  // This read belongs to the first watch, which the second one replaced. Its `success` must
  // neither reach the store nor leave the channel that the second watch has joined.
  await reads.at(0).answer(workflowRun('success'));
  expect([now().run, room.joined()]).toEqual([null, [channelOf('r')]]);
  stream.leave();
  // Leaving also settles the promise of a watch whose first read is still out; otherwise this line
  // would hang.
  await again;
  await reads.at(1).answer(workflowRun('running'));
  await timers.pass(PARKED_POLL_MS);
  expect([now().run, reads.calls.length]).toEqual([null, 2]);

  void stream.watch('r');
  // A 404 is final: the stream leaves the channel and marks the run as lost, whereas the failures
  // without an error in the tests above were retried.
  await reads.at(2).fail(new HttpError(404, 'Not Found'));
  expect([now().lost, room.joined()]).toEqual([true, []]);
});

it('waits for the end of a run without watching it', async () => {
  const { reads, room, socketOf, timers } = openStream();
  const wait = () => waitForRunEnd('r', socketOf, reads, timers);
  const first = wait();
  await reads.at(0).answer(workflowRun('waiting'));
  // A cancelled run also counts as `ended`, so that result does not mean success.
  room.send('r', RUN_EVENTS.finished, { run_id: 'r', status: 'cancelled' });
  expect(await first.ended).toBe('ended');

  const second = wait();
  await reads.at(1).fail(new HttpError(403, 'Forbidden'));
  expect(await second.ended).toBe('lost');

  const third = wait();
  third.stop();
  expect([await third.ended, room.joined()]).toEqual(['stopped', []]);
});
