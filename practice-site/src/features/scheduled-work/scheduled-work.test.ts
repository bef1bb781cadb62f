/*
 * Checks schedules first as pure calculations from one fixed moment, then as Scheduled Works on a
 * running practice site. The site tests go through the same endpoints as the app and touch the
 * tables directly only to make a work due or to look at a stored time. Runs happen in the
 * background, so replies are polled for, and the steps within a test build on each other: a later
 * expectation relies on what earlier calls saved.
 */
import { replyStreamEndpoints } from '@velmora/core/ai-agent/requests/reply-stream-endpoints';
import { scheduledWorkEndpoints as endpoints } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import { scheduledReplyOf } from '@velmora/core/conversation/scheduled-reply';
import { call } from '@velmora/core/http/endpoint';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { startRun } from '@velmora/core/workflow/run/run-requests';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { SEEDED_AI } from '../ai-agent/seed/seeded-conversations';
import { eventsOf, openAgent, streamIds } from '../ai-agent/testing/open-agent';
import { timetableOf } from './schedule';

// A Saturday, 10:00 in Taipei. New York's clocks go forward in the night that follows.
const NOW = Date.parse('2026-03-07T02:00:00Z');

// The expected times are UTC, whatever the zone. The daily case starts exactly at 10:00 in Taipei
// and must give the next day, so the next run is strictly later than the given moment. 09:05 on
// Sunday in New York is 13:05 UTC because summer time has begun by then; in winter time it would
// be 14:05. In the full-width expression, day 20 and weekday 7 are alternatives, so Sunday 8 March
// comes before the 20th.
test.each([
  [{ mode: 'every', everyCount: 2, everyUnit: 'hours' }, null, '2026-03-07T04:00'],
  [{ mode: 'daily', atHour: 10, atMinute: 0 }, null, '2026-03-08T02:00'],
  [{ mode: 'weekly', weekdays: ['0'], atHour: 9, atMinute: 5 }, 'America/New_York', '2026-03-08T13:05'],
  [{ mode: 'cron', cron: '*/20 8-17 * * 1-5' }, 'UTC', '2026-03-09T08:00'],
  [{ mode: 'cron', cron: '０　０ ２０ ＊ 7' }, 'UTC', '2026-03-08T00:00'],
  [{ mode: 'cron', cron: '0 0 29 2 *' }, 'UTC', '2028-02-29T00:00'],
])('%j in %s next runs at %s', (schedule, zone, next) => {
  expect(timetableOf(schedule, zone).nextMs(NOW)).toBe(Date.parse(`${next}Z`));
});

// Each row names a fragment of the message, which shows that the intended check refused it: a
// missing hour, no weekday, a minute above 59, an unknown zone.
test.each([
  [{ mode: 'daily', atMinute: 0 }, null, '小時'],
  [{ mode: 'weekly', weekdays: [], atHour: 9, atMinute: 0 }, null, '至少選一天'],
  [{ mode: 'cron', cron: '61 * * * *' }, null, 'Cron'],
  [{ mode: 'daily', atHour: 9, atMinute: 0 }, 'Mars/Base', '時區'],
])('%j in %s is refused', (schedule, zone, words) => {
  expect(() => timetableOf(schedule, zone)).toThrow(words);
});

test('a Scheduled Work writes into its conversation when it is due, but not while it is switched off', async () => {
  const { site, http, messages, jobsEnded } = await openAgent({ seeds: ['aiAgent'] });
  const id = SEEDED_AI.scheduledWork;
  const rows = async () => (await call(http, endpoints.own)).data;
  const [planned] = await rows();
  expect(planned).toMatchObject({ schedule: '每週一、週四 09:30', conversation_title: '每週的提醒' });

  const params = { workflowId: id };
  await call(http, endpoints.save, { params, body: { request: '提醒我喝水' } });
  // Moving the planned time to now makes the work due without waiting for Monday or Thursday.
  site.tables.scheduledWork.patch(id, { nextRunAt: site.time() });
  const last = () => messages(SEEDED_AI.reminders).at(-1)!;
  await expect.poll(() => last().content).toBe('提醒你：喝水');
  await jobsEnded();
  expect(scheduledReplyOf(last())).toEqual({ workflow_id: id, name: '週會前的提醒', request: '提醒我喝水' });
  // After the run, the next one is planned from the timetable again, so the forced run leaves the
  // regular time as it was.
  expect((await rows())[0]!.next_run_at).toBe(planned!.next_run_at);

  const stranger = (await signInOn(site, 'chen')).http;
  await expect(call(stranger, endpoints.save, { params, body: {} })).rejects.toMatchObject({ status: 404 });
  // The stranger's removal raises no error, but it must have no effect: the owner's list below
  // still holds the work.
  await call(stranger, workflowEndpoints.remove, { params: { id } });
  await call(http, workflowEndpoints.switchActive, { params: { id }, body: { is_active: false } });
  expect(await rows()).toMatchObject([{ is_active: false, next_run_at: null }]);
  await call(http, workflowEndpoints.remove, { params: { id } });
  expect(await rows()).toEqual([]);
});

test('the agent sets up a Scheduled Work once the person has approved it', async () => {
  const { http, begin, question } = await openAgent();
  const { id } = await begin('排程：每天 07:05 提醒我澆花', { time_zone: 'Asia/Tokyo' });
  const { params } = await question(id);
  const listed = async () => (await call(http, endpoints.ofConversation, { params })).data;
  expect(await listed()).toEqual([]);
  const form = { ...streamIds(), decision: 'approve' as const };
  // The answer to the approval is read as events before the list is asked for again, because the
  // work is set up in the course of that reply.
  await eventsOf(await call(http, replyStreamEndpoints.toolApproval, { params, form }));
  expect(await listed()).toMatchObject([
    { schedule: '每天 07:05', time_zone: 'Asia/Tokyo', request: '提醒我澆花' },
  ]);
});

test('a Scheduled Work can be edited as a workflow, and runs by its graph once that has another structure', async () => {
  const { site, http, messages } = await openAgent({ seeds: ['aiAgent'] });
  const params = { id: SEEDED_AI.scheduledWork };
  const workNow = async () => (await call(http, endpoints.own)).data[0]!;
  const save = (graph: WorkflowGraph) => call(http, workflowEndpoints.saveGraph, { params, body: { graph } });
  const graph = (await call(http, workflowEndpoints.read, { params })).data.graph!;
  const [trigger, reply] = graph.nodes;
  expect(graph.nodes.map(({ type }) => type)).toEqual(['scheduleTrigger', 'aiReply']);

  const next = {
    ...reply!,
    position: [0, 0] as const,
    parameters: { ...reply!.parameters, request: '提醒我開窗' },
  };
  // Position is not part of the shape. With the same two node types and the same connection, the
  // new request is copied into the work and `shape_intact` stays true.
  await save({ ...graph, nodes: [trigger!, next] });
  expect(await workNow()).toMatchObject({
    shape_intact: true,
    request: '提醒我開窗',
    schedule: '每週一、週四 09:30',
  });
  await call(http, workflowEndpoints.switchActive, { params, body: { is_active: false } });
  // A schedule that cannot be read is refused even while the workflow is off, since listing the
  // works needs the words of every schedule. The old schedule must still be there after switching
  // on again.
  const wrong = { ...trigger!, parameters: { mode: 'cron', cron: '每天九點' } };
  await expect(save({ ...graph, nodes: [wrong, next] })).rejects.toMatchObject({ status: 422 });
  await call(http, workflowEndpoints.switchActive, { params, body: { is_active: true } });
  expect(await workNow()).toMatchObject({ schedule: '每週一、週四 09:30' });

  // A third node is enough to lose the shape, even though nothing connects to it. The list still
  // shows the new schedule, taken from the first enabled trigger.
  const more = { id: 'more', name: '再來', type: 'setFields', position: [600, 0] as const };
  const daily = { ...trigger!, parameters: { mode: 'daily', atHour: 7, atMinute: 30 } };
  await save({ ...graph, nodes: [daily, next, more] });
  expect(await workNow()).toMatchObject({
    shape_intact: false,
    schedule: '每天 07:30',
    next_run_at: expect.any(String),
  });
  // The work's own plan is empty now, so the `next_run_at` in the list comes from the workflow's
  // schedule instead. If both were set, two planners could run the same work.
  expect(site.tables.scheduledWork.get(params.id)?.nextRunAt).toBeNull();

  await startRun(http, params.id, trigger!.name);
  await expect.poll(() => messages(SEEDED_AI.reminders).at(-1)!.content).toContain('提醒你：開窗');
});
