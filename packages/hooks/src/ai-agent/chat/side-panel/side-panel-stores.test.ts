/*
 * Tests the stores behind the Side Panel against a hand-driven site, where a request stays open
 * until the test answers it. This lets a test answer requests in the wrong order, open another
 * conversation in between, or go offline at a chosen moment. Most tests call a store action
 * without awaiting it, take its request with `site.next()`, answer it and then look at the state.
 * The number and order of `site.requests` show which actions reached the site.
 */
import type { Environment } from '@velmora/core/ai-agent/environments/environment';
import { environmentViewOf } from '@velmora/core/ai-agent/environments/environment-view';
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { aiConversation } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { type HeldRequest, nextTurn } from '@velmora/test-kit/ai-agent/hand-site';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createStopWorkStore } from '../task/stop-work-store';
import { createAiChatSession } from '../visit/ai-chat-session';
import { createFolderAllowanceStore } from './folder-allowance-store';
import { followPointUsage } from './follow-point-usage';

function openStores() {
  const connectivity = createHandConnectivity();
  const { chat, parts, site } = createHandAiChat({ connectivity });
  return { chat, parts, site, connectivity, ...createAiChatSession(parts, chat).stores };
}

/**
 * Answers and then waits one turn, so that the store has handled the answer before the next
 * `expect`. The comma expression returns only the promise of `nextTurn`.
 */
const answerWith = (request: HeldRequest, data: unknown, status = 200) => (
  request.answer({ data }, status),
  nextTurn()
);
const isShown = () => true;
const usageOf = (point_charge: number) => ({ point_charge, rounds: 1, lines: [] });
const work = (workflow_id: string, is_active = true) => ({
  workflow_id,
  is_active,
  name: '日報',
  schedule: '每天 09:00',
  time_zone: null,
  next_run_at: null,
  request: null,
});

test('points are never shown for another conversation, and stay visible while they are read again', async () => {
  const { site, pointUsage } = openStores();
  const { load } = pointUsage.getState();
  void load('A');
  void load('B');
  // The awaits run one after the other, so the first request belongs to A and the second to B. B
  // is answered first, and the late 1 of A must not replace the 2 of B.
  const [ofA, ofB] = [await site.next(), await site.next()];
  await answerWith(ofB, usageOf(2));
  await answerWith(ofA, usageOf(1));
  // B is read again and this read fails. The 2 stays on the screen, with `failed` beside it.
  void load('B');
  await answerWith(await site.next(), null, 404);
  expect(pointUsage.getState()).toMatchObject({ usage: { point_charge: 2 }, failed: true, loading: false });

  // No request of C has been answered yet. The points of B must already be gone when `load`
  // returns to the caller.
  void load('C');
  expect(pointUsage.getState()).toMatchObject({ usage: null, failed: false, loading: true });
});

test('a read that failed is only repeated while its part is shown', async () => {
  const { site, connectivity, pointUsage } = openStores();
  const { load, leave, needsRetry, retryRead } = pointUsage.getState();
  // Offline, `load` sends nothing. It only notes that a connection is needed and that the read has
  // to be repeated.
  connectivity.set(false);
  await load('A');
  expect({
    needsConnection: pointUsage.getState().needsConnection,
    needsRetry: needsRetry(),
    requests: site.requests,
  }).toEqual({ needsConnection: true, needsRetry: true, requests: [] });

  connectivity.set(true);
  void retryRead();
  // The part is left while its retry is still open. The 404 that follows must not ask for another
  // retry, because nobody sees the part.
  leave();
  await answerWith(await site.next(), null, 404);
  expect(needsRetry()).toBe(false);
});

test('the points are only read when a conversation opens, becomes idle or gets a new title', async () => {
  const stores = openStores();
  const { chat, list, taskPanel, site } = stores;
  const listed = (...titles: (string | null)[]) =>
    list.setState({ conversations: titles.map((title) => aiConversation('A', { title })) });
  const stop = followPointUsage(stores);

  // Each step stands beside the total number of reads after it, not the number it adds. When
  // `sending` ends, the total stays 1 because `aiProcessing` is still true, and it becomes 2 when
  // that ends as well. A row that leaves the list and returns with the same title keeps the total
  // at 3. After `stop`, even a new title adds nothing.
  const steps: [() => void, number][] = [
    [() => chat.getState().setActiveConversation(aiConversation('A')), 1],
    [() => listed(null), 1],
    [() => chat.setState({ sending: true, aiProcessing: true }), 1],
    [() => chat.setState({ sending: false }), 1],
    [() => chat.setState({ aiProcessing: false }), 2],
    [() => listed('週報'), 3],
    [() => listed(), 3],
    [() => listed('週報'), 3],
    [() => taskPanel.setState({ working: true }), 3],
    [() => taskPanel.setState({ working: false }), 4],
    [() => chat.getState().startDraft(), 4],
    [() => chat.getState().setActiveConversation(aiConversation('A')), 5],
    [() => (stop(), listed('月報')), 5],
  ];
  for (const [step, reads] of steps) {
    step();
    // The reads start without being awaited, so the count is only compared one turn later.
    await nextTurn();
    // The source text of the step is the message, which shows the step that failed in this long
    // table.
    expect(site.requests, String(step)).toHaveLength(reads);
  }
});

test('switching a Scheduled Work reads the list again, and a refusal is shown', async () => {
  const { site, connectivity, scheduledWork } = openStores();
  const { load, switchActive } = scheduledWork.getState();
  void load('A');
  await answerWith(await site.next(), [work('w1'), work('w2')]);

  // Both switches are sent before either is answered. The site then accepts w1 and refuses w2, so
  // one row changes and the other stays on.
  void switchActive('w1', false, isShown);
  void switchActive('w2', false, isShown);
  await answerWith(await site.next(), { id: 'w1', name: '', is_active: false });
  (await site.next()).answer({ message: '你不能改這個工作流。' }, 403);
  // The refusal must still be there although the success of w1 has started a new read of the list.
  await expect.poll(() => scheduledWork.getState().switchFailure).toBe('你不能改這個工作流。');
  expect(scheduledWork.getState().rows).toEqual([work('w1', false), work('w2')]);

  connectivity.set(false);
  await switchActive('w2', false, isShown);
  // The first three requests are the first read and the two switches. The fourth is the read after
  // w1 was accepted. Neither the refusal nor the offline switch adds a fifth.
  expect(site.requests.slice(3).map(({ line }) => line)).toEqual(['GET ~/A/scheduled-work']);
});

test('that a Scheduled Work may have been switched is only said until the list was read again', async () => {
  const { site, scheduledWork } = openStores();
  const { load, switchActive } = scheduledWork.getState();
  void load('A');
  await answerWith(await site.next(), [work('w1')]);
  void switchActive('w1', false, isShown);
  await answerWith(await site.next(), 'unreadable');
  // The program looks whether the work was switched, and does not learn it either.
  await answerWith(await site.next(), null, 500);
  // The outcome is unknown at this point, so the store shows the words for a missing response and
  // starts another read.
  await expect.poll(() => scheduledWork.getState().switchFailure).toBe(NO_RESPONSE_WORDS);
  // The list now tells what really happened: w1 is off. The doubt is settled, and the message goes
  // away with the same update.
  await answerWith(await site.next(), [work('w1', false)]);
  expect(scheduledWork.getState()).toMatchObject({ rows: [work('w1', false)], switchFailure: null });
});

test.each([200, 422])(
  'a switch that ends with %i does not change a conversation opened since',
  async (status) => {
    const { site, scheduledWork } = openStores();
    const { load, switchActive } = scheduledWork.getState();
    void load('A');
    await answerWith(await site.next(), [work('w1')]);
    const switching = switchActive('w1', false, isShown);
    const request = await site.next();
    // B is opened and read while the switch in A is still unanswered, so the late result finds
    // other rows in the store.
    void load('B');
    await answerWith(await site.next(), [work('w9')]);
    await answerWith(request, { id: 'w1', name: '', is_active: false }, status);
    await switching;
    // With 200 the row of A must not be switched in the list of B, and with 422 the refusal must
    // not appear above it.
    expect(scheduledWork.getState()).toMatchObject({ rows: [work('w9')], switchFailure: null });
  },
);

test.each(['another conversation', 'no Side Panel'])(
  'a switch that is refused while the person sees %s is reported',
  async (seen) => {
    const told: (string | undefined)[] = [];
    // `onLostWords` returns the function that removes the listener, and it runs when the test
    // ends. Otherwise the listener would also hear the other case.
    onTestFinished(pageUnsavedWork.onLostWords((_words, refusal) => told.push(refusal)));
    const { site, scheduledWork } = openStores();
    const { load, switchActive } = scheduledWork.getState();
    void load('A');
    await answerWith(await site.next(), [work('w1')]);
    // Each case breaks just one condition. With another conversation the list still counts as
    // shown, and without a Side Panel conversation A is still open.
    void switchActive('w1', false, () => seen === 'another conversation');
    const request = await site.next();
    if (seen === 'another conversation') void load('B');
    request.answer({ message: '你不能改這個工作流。' }, 403);
    await expect.poll(() => told).toEqual(['「日報」：你不能改這個工作流。']);
  },
);

test('while one task is being stopped, another one can be stopped too', async () => {
  const { site, stopWork } = openStores();
  const { stopWork: stop } = stopWork.getState();
  void stop('A');
  // The first stop of A is still unanswered, so this second one sends nothing. B has its own
  // request and does not wait for A.
  void stop('A');
  void stop('B');
  await nextTurn();
  expect(site.requests.map(({ line }) => line)).toEqual(['POST ~/A/stop-work', 'POST ~/B/stop-work']);
});

test('a stop names the Environment only if that is on this computer', async () => {
  const stopped: unknown[] = [];
  const { parts } = createHandAiChat({
    thisComputer: {
      id: async () => 'pc',
      subscribe: () => () => {},
      stopWork: async (work) => void stopped.push(work),
    },
  });
  const { stopWork } = createStopWorkStore(parts).getState();
  // This computer has the id `pc`. A runs there and is stopped with its folder path, while B runs
  // on `laptop` and is stopped by its conversation id alone.
  for (const [id, computer_id] of [
    ['A', 'pc'],
    ['B', 'laptop'],
  ] as const)
    void stopWork(id, { kind: 'local', computer_id, path: '/code', wsl_distribution: null } as Environment);
  // The stops are not awaited above, so the test waits until both have arrived.
  await vi.waitFor(() => expect(stopped).toHaveLength(2));
  expect(stopped).toEqual([{ conversationId: 'A', folder: { path: '/code' } }, { conversationId: 'B' }]);
});

test('an allowance stays on if the site refuses to turn it off again, also before its row has synced', async () => {
  const { site, parts } = openStores();
  const off = { allowWrites: false, allowCommands: false, allowRecordings: false };
  const environment = { ...environmentViewOf({ id: 'F' } as Environment, null), ...off };
  const switches = createFolderAllowanceStore({
    http: parts.http,
    environment,
    isOnline: () => true,
  }).getState;
  const saved = { id: 'F', allow_writes: false, allow_commands: true, allow_recordings: false };
  // The first pass turns commands on and is accepted. The second turns them off and is refused
  // with 422, so the switch has to return to the saved value, which is on. The given `environment`
  // still says off during both passes.
  for (const status of [200, 422]) {
    const save = switches().set('commands', status === 200);
    await answerWith(await site.next(), saved, status);
    await save;
  }
  // Now the synced row says on as well, and following it must not change what is shown.
  switches().follow({ ...environment, allowCommands: true });
  expect(switches().shown.allowCommands).toBe(true);
});
