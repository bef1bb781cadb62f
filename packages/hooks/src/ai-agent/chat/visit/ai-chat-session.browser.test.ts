/*
 * Runs whole chat sessions in a browser against a practice site and checks what the stores show as
 * rows, replies and clicks arrive in a chosen order. `openPage` builds a device, a chat and parts
 * that the test controls by hand, and `visit` starts a session on them. Tests write rows through
 * `tables` and then poll, because a row reaches the stores some time later. An expectation without
 * a poll is about something that must hold at once or must still be unchanged. Visits from one
 * `openPage` share the same chat, so its state passes from one visit to the next.
 */
import type { AiChatAppName } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { Message } from '@velmora/core/conversation/message';
import { closeWithPage } from '@velmora/core/web/leave/dialogs-of-page';
import { aiConversation, aiPrompt, aiReply } from '@velmora/test-kit/ai-agent/ai-records';
import { aiConversationRow, aiMessageRow, saveReply } from '@velmora/test-kit/ai-agent/ai-rows';
import { createHandAiChat } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { openDevice } from '@velmora/test-kit/site/open-device';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { systemTimers } from '@velmora/core/time/timers';
import { expect, onTestFinished, test } from 'vitest';
import { sendFromSendBox } from '../sends/send-from-send-box';
import { createAiChatSession } from './ai-chat-session';

/**
 * Takes a single digit: `at(4)` gives 03:04:00Z, while 10 would give the malformed minute `010`.
 */
const at = (minute: number) => ({ created_at: `2026-07-01T03:0${minute}:00Z` });

/**
 * The rows sync from a practice site. With `siteAnswers`, it also responds to the chat's requests. Otherwise the test
 * responds to them.
 */
async function openPage({ siteAnswers = false } = {}) {
  watchConsoleErrors();
  // The `code` row belongs to the coding app and the other three to the default one, which lets
  // the tests check that lists and notifications keep the apps apart.
  const device = await openDevice({
    seed: siteAnswers ? ['assets', 'agents'] : [],
    data: {
      ai_conversations: [
        aiConversationRow('A'),
        aiConversationRow('B'),
        aiConversationRow('task', { mode: 'task' }),
        aiConversationRow('code', { is_coding: 1 }),
      ],
      ai_messages: [aiMessageRow('a1', 'A', at(0)), aiMessageRow('b1', 'B', at(0))],
    },
  });
  const { agents = [] } = await device.connect();

  const alerts: { message: Message; open(): void }[] = [];
  // The chat reads this object at the moment of each call, so a test can hide the page halfway by
  // setting `isVisible`.
  const page = { isVisible: true, heldPauses: [] as (() => void)[], followed: [] as string[] };
  const connectivity = createHandConnectivity();
  const {
    chat,
    parts,
    site: requests,
  } = createHandAiChat({
    connectivity,
    modelOffer: () => ({ agents, models: [], thinkingLevels: [], allThinkingLevels: [] }),
    ...(siteAnswers && { http: device.http, newMessageId: () => crypto.randomUUID() }),
    currentUser: { id: 'lin', name: '林', avatarUrl: null },
    visibility: { isVisible: () => page.isVisible },
    // `open` is kept with the message, so that a test can click a notification later and more than
    // once.
    showMessageAlert: (message, open) => alerts.push({ message, open }),
    openAddress: (address) => page.followed.push(address),
    // Holds back the 500 ms pause after which the chat looks for the conversation a second time. `lookAgain` ends it.
    timers: {
      ...systemTimers,
      // The cancel function does nothing here, so a held pause stays in `heldPauses` even if the
      // chat cancels it. Pauses of other lengths run on the real timers.
      after: (ms, work) =>
        ms === 500 ? (page.heldPauses.push(work), () => {}) : systemTimers.after(ms, work),
    },
  });

  const visit = (conversationId: string | null, app?: AiChatAppName) => {
    const session = createAiChatSession(parts, chat, undefined, app);
    // Registered before the session begins, so it is disposed of even if the test fails. A test
    // that also calls `dispose` itself causes a second call, which the session has to tolerate.
    onTestFinished(session.dispose);
    // `begin` runs synchronously before `start`, which receives the local store and returns the
    // promise that tests await as `entry`.
    session.begin(conversationId);
    const start = () => session.start(device.localChatStore, conversationId);
    const { list, messages } = session.stores;
    return {
      ...session.stores,
      start,
      entry: start(),
      dispose: session.dispose,
      // Sorted by id, so expectations do not depend on the order of the list. `map` has already
      // made a new array, so the sort leaves the store's own array alone.
      listed: () =>
        list
          .getState()
          .conversations.map(({ id }) => id)
          .sort(),
      shown: () => messages.getState().messages.map(({ id }) => id),
    };
  };
  // Waits until exactly one pause is held, and removes it before running it, so a later call would
  // wait for a new one.
  const lookAgain = async () => {
    await expect.poll(() => page.heldPauses).toHaveLength(1);
    page.heldPauses.pop()!();
  };
  return {
    chat,
    services: device.site.services,
    tables: device.site.tables,
    state: chat.getState,
    openId: () => chat.getState().activeConversation?.id,
    sent: () => requests.requests.map(({ line }) => line),
    requests,
    connectivity,
    alerts,
    page,
    visit,
    lookAgain,
  };
}

test('a visit lists the conversations of its own app, opens the one in the address, and follows their rows', async () => {
  const { visit, tables, state, sent } = await openPage();
  const coding = visit(null, 'coding');
  await expect.poll(coding.listed).toEqual(['code']);
  coding.dispose();

  const { entry, list, messages, earlierSummary, listed, shown } = visit('A');
  expect(await entry).toBe('opened');
  await expect.poll(listed).toEqual(['A', 'B', 'task']);
  await expect.poll(shown).toEqual(['a1']);
  // The conversation was found on the device, so marking it as read is the one request. A lookup
  // on the site would appear here as a GET.
  expect(sent()).toEqual(['POST ~/A/mark-read']);

  const rowOf = (id: string) => list.getState().conversations.find((each) => each.id === id);
  // Kept for the identity checks below, which compare references and not contents.
  const [first, untouched] = [messages.getState().messages[0], rowOf('task')];
  await tables.ai_messages.put(aiMessageRow('a2', 'A'));
  await tables.ai_conversations.patch('A', { metadata: '{"is_ai_processing":true}' });
  await tables.ai_earlier_summaries.put({ id: 's', conversation_id: 'A', content: '前情' });
  await expect.poll(shown).toEqual(['a1', 'a2']);
  await expect.poll(() => rowOf('A')?.latest_message?.[0]?.id).toBe('a2');
  await expect
    .poll(() => [state().aiProcessing, earlierSummary.getState().summary?.content])
    .toEqual([true, '前情']);
  // The first message and the `task` row have not changed, so they must remain the same objects
  // although their lists were read again.
  expect(messages.getState().messages[0]).toBe(first);
  expect(rowOf('task')).toBe(untouched);

  state().setActiveConversation(rowOf('B')!);
  // Checked without a poll: the messages, processing state and summary of A must be gone at once,
  // not when the rows of B have been read.
  expect([shown(), state().aiProcessing, earlierSummary.getState().summary]).toEqual([[], false, null]);
  await expect.poll(shown).toEqual(['b1']);

  // If the conversation is deleted in another window, its row syncs with a `deleted_at`. A dialog over it may hold
  // text.
  const closeDialog = closeWithPage(() => {});
  await tables.ai_conversations.patch('B', { deleted_at: '2026-07-01T04:00:00Z' });
  await expect.poll(() => rowOf('B')).toBeUndefined();
  // The row has already left the list, but the conversation stays open until the dialog closes.
  expect(state().activeConversation?.id).toBe('B');
  closeDialog();
  await expect.poll(() => state().activeConversation).toBeNull();
});

test('a first message whose row syncs before its pictures never blinks or appears twice, and neither does its reply', async () => {
  const { visit, chat, state, services } = await openPage({ siteAnswers: true });
  const { entry, messages, list } = visit(null);
  await entry;
  // What the list has shown, without repetitions. The empty list is included from the beginning, because the store may
  // or may not report it.
  const frames = [''];
  messages.subscribe((shown) => {
    const frame = shown.messages
      .map(({ sender_id, pics }) => (sender_id ? `${pics.length} pictures` : 'reply'))
      .join(', ');
    if (frame !== frames.at(-1)) frames.push(frame);
  });

  const releasePictures = await services.chat.holdAttachments();
  // The reply stops at `half`, so the rows of the prompt and its pictures arrive while the reply
  // is still streaming.
  const script = await services.agent.script([{ say: '好' }, { hold: 'half' }, { say: '的' }]);
  const picture = { name: 'a.png', url: '/a.png', isImage: true, mimeType: 'image/png', size: 1 };
  const assets = ['asset-dawn', 'asset-dusk'].map((id) => ({ ...picture, id }));
  // Not awaited yet, because sending lasts until the reply has ended, and the script is released
  // further down.
  const sending = sendFromSendBox(chat, { content: '看圖', assets, messages: [] });
  const latest = () => list.getState().conversations[0]?.latest_message?.[0]?.content;
  await expect.poll(latest).toBe('看圖');
  await releasePictures();
  // An empty list would pass this poll too, but it would add another empty frame and fail the
  // check of `frames`.
  await expect.poll(() => messages.getState().messages[0]?.realId).toBeUndefined();
  await script.release('half');
  await sending;
  await expect.poll(() => messages.getState().messages.filter(({ realId }) => realId)).toEqual([]);
  // A row shown before its pictures would add `0 pictures`, and a prompt shown twice would add `2
  // pictures, 2 pictures`. A blink would repeat an earlier frame.
  expect(frames).toEqual(['', '2 pictures', '2 pictures, reply']);
  await expect.poll(() => state().overlay).toEqual([]);
});

test('a conversation that becomes a task fills the Task Panel, which shows when the work has ended', async () => {
  const { visit, tables } = await openPage();
  const { entry, taskPanel } = visit('A');
  await entry;
  // The goal and Subtask are written while A is still an ordinary conversation, so the panel must
  // pick them up without a new visit.
  await tables.ai_task_goals.put({ id: 'g', conversation_id: 'A', title: '週報', state: 'in_progress' });
  await tables.ai_task_subtasks.put({
    id: 's',
    conversation_id: 'A',
    goal_id: 'g',
    title: '蒐集',
    carrier_name: '助理',
    state: 'running',
  });
  await tables.ai_conversations.patch('A', { mode: 'task' });
  await expect.poll(taskPanel.getState).toMatchObject({
    loading: false,
    working: true,
    worksInEnvironment: true,
    subtasksByGoal: [{ goal: { id: 'g' }, subtasks: [{ id: 's' }] }],
    workStatus: [{ words: '子任務（助理）：蒐集' }],
  });

  // Later changes cause new reads of the panel. Goals with equal data must keep this array, which
  // the last line checks by reference.
  const { goals } = taskPanel.getState();
  // The Subtask is still `running`, so `working` stays true. The wait reason alone turns
  // `worksInEnvironment` off.
  await tables.ai_conversations.patch('A', { task_subtask_wait_reason: 'environment_busy' });
  await expect.poll(taskPanel.getState).toMatchObject({ working: true, worksInEnvironment: false });
  await tables.ai_task_subtasks.patch('s', { state: 'todo' });
  await tables.ai_conversations.patch('A', { task_paused_reason: 'stopped' });
  await expect.poll(taskPanel.getState).toMatchObject({ working: false, workStatus: [{ key: 'paused' }] });
  expect(taskPanel.getState().goals).toBe(goals);
});

test('a task without rows stops loading after its first sync, and keeps a picked Environment until it has synced', async () => {
  const { visit, tables, state } = await openPage();
  const { entry, taskPanel, list } = visit('task');
  await entry;
  await expect.poll(() => taskPanel.getState().loading).toBe(false);

  const environment = { id: 'f', name: '報表' };
  const savedAt = '2026-07-01T03:00:00Z';
  state().rememberTaskEnvironment('task', { environment, savedAt });
  // A pick from before the conversation became a task is forgotten, because the task has its own Environment.
  state().rememberDraftEnvironment('task', { id: 'g', name: '網站' });
  // This pick belongs to a conversation that does not exist yet, so it must survive the clearing
  // of the one under `task`.
  state().rememberDraftEnvironment('__draft__', environment);
  await expect.poll(() => state().pickedEnvironments).toEqual({ __draft__: environment });
  const synced = (id: string) => list.getState().conversations.some((row) => row.work_folder_id === id);
  await tables.ai_conversations.patch('task', { work_folder_id: 'f' });
  // Without this wait, the next check could pass merely because the patch had not arrived. The row
  // now names `f`, but the Environment itself is not on the device, so the pick must stay.
  await expect.poll(() => synced('f')).toBe(true);
  expect(state().taskEnvironments).toHaveProperty('task');
  await tables.work_folders.put({ ...environment, user_id: 'lin', kind: 'cloud' });
  await expect.poll(() => state().taskEnvironments).toEqual({});

  // Another device has changed the row since this pick.
  state().rememberTaskEnvironment('task', { environment: { id: 'g', name: '網站' }, savedAt });
  // The row is updated at 03:00:01, one second after `savedAt`, so the pick goes although
  // Environment `g` has not synced.
  await tables.ai_conversations.patch('task', { title: '新名稱', updated_at: '2026-07-01T03:00:01Z' });
  await expect.poll(() => state().taskEnvironments).toEqual({});
});

test('a new message is marked as read if the person sees it, and otherwise causes one notification, even if `start` was called twice', async () => {
  const { visit, tables, alerts, page, requests, sent, openId } = await openPage();
  const { start, shown } = visit('A');
  // `visit` has already called `start` once. If the second call added another set of watchers, the
  // counts of requests and alerts below would double.
  await start();
  await expect.poll(shown).toEqual(['a1']);
  (await requests.next()).answer({});

  await saveReply(tables, 'seen', 'A', at(1));
  await expect.poll(sent).toEqual(['POST ~/A/mark-read', 'POST ~/A/mark-read']);
  // Saved before the reply in B, which does cause an alert. This one must stay out of the alerts,
  // because `code` belongs to the other app.
  await saveReply(tables, 'of the coding app', 'code', at(2));
  await saveReply(tables, 'elsewhere', 'B', at(3));
  await expect.poll(() => alerts).toHaveLength(1);
  // A is still open, but a hidden page means that the person does not see the reply, so it causes
  // a notification.
  page.isVisible = false;
  await saveReply(tables, 'hidden', 'A', at(4));
  await expect.poll(() => alerts.map(({ message }) => message.id)).toEqual(['elsewhere', 'hidden']);

  // While a dialog is open, a click on the notification only opens the address, because the shell must first close the
  // dialog.
  const closeDialog = closeWithPage(() => {});
  alerts[0]!.open();
  expect([openId(), page.followed]).toEqual(['A', ['/ai-agent/conversation/B']]);
  closeDialog();
  // With the dialog gone, the same click opens B directly, and no second address is followed.
  alerts[0]!.open();
  expect([openId(), page.followed]).toEqual(['B', ['/ai-agent/conversation/B']]);
});

test('a reply that was read while it streamed is neither unread nor notified if the person leaves before its row syncs', async () => {
  const { visit, tables, alerts, page, requests, state, sent } = await openPage();
  const { entry } = visit('A');
  await entry;
  // Takes the next request in the queue and checks its line, so an unexpected request before the
  // mark fails the test.
  const expectMark = async () => {
    const request = await requests.next();
    expect(request.line).toBe('POST ~/A/mark-read');
    request.answer({});
  };
  await expectMark();
  const ask = async () => {
    const ended = state().sendMessage({ conversationId: 'A', content: '問' });
    const request = await requests.next();
    // The ids come from the chat's own request. Saving a row under `replyId` later lets the chat
    // recognise the reply that it has already streamed.
    const { client_id: promptId = '', ai_client_id: replyId = '' } = request.fields;
    const stream = request.stream();
    await stream.send('user_message', aiPrompt(promptId));
    await stream.send('text', { text: '答' });
    // `ended` is wrapped in an object because an async function that returned the promise itself
    // would make `await ask()` wait for the whole reply.
    return { ended, stream, replyId };
  };

  const read = await ask();
  await read.stream.send('complete', aiReply(read.replyId));
  // The mark is sent once the reply completes in view, before any row of it has synced.
  await expectMark();
  read.stream.end();
  await read.ended;

  const stopped = await ask();
  state().abortStream();
  // Stopping sends a request of its own. It is taken from the queue here, so that `expectMark`
  // finds the mark behind it.
  (await requests.next()).answer({});
  await stopped.ended;
  await expectMark();

  const hidden = await ask();
  page.isVisible = false;
  await hidden.stream.send('complete', aiReply(hidden.replyId));
  hidden.stream.end();
  await hidden.ended;

  page.isVisible = true;
  // The page is visible again but shows B, so the rows that follow for A cannot count as read
  // merely because A is open.
  void state().selectConversation(aiConversation('B'));
  await saveReply(tables, read.replyId, 'A', at(1));
  await saveReply(tables, stopped.replyId, 'A', at(2));
  await saveReply(tables, hidden.replyId, 'A', at(3));
  await expect.poll(() => alerts.map(({ message }) => message.id)).toEqual([hidden.replyId]);
  // One mark for opening A, one for the completed reply and one for the stopped reply. The hidden
  // reply adds none.
  expect(sent().filter((line) => line === 'POST ~/A/mark-read')).toHaveLength(3);
});

test('a reply that syncs after a newer message does not make the open conversation unread', async () => {
  const { visit, tables, alerts, requests, sent } = await openPage();
  const { entry, listed } = visit('A');
  await entry;
  await expect.poll(listed).toContain('A');
  (await requests.next()).answer({});
  // This reply is from 03:02 and the one in A below from 03:01. Looking only for messages later
  // than the newest one known would miss the second.
  await saveReply(tables, 'newer', 'B', at(2));
  await expect.poll(() => alerts).toHaveLength(1);

  await saveReply(tables, 'late', 'A', at(1));
  await expect.poll(sent).toEqual(['POST ~/A/mark-read', 'POST ~/A/mark-read']);
});

test('the open conversation shows when another window shares it, and keeps a star that has not synced yet', async () => {
  const { visit, tables, state } = await openPage();
  const { entry, listed } = visit('A');
  await entry;
  await expect.poll(listed).toContain('A');
  // The star exists in the open conversation but not in its row. The synced change must bring the
  // new visibility without overwriting the star.
  state().setActiveConversation({ ...state().activeConversation!, is_starred: true });

  await tables.ai_conversations.patch('A', { visibility: 'public' });
  await expect
    .poll(() => state().activeConversation)
    .toMatchObject({ visibility: 'public', is_starred: true });
});

test('a picture that is open when the visit ends is closed, so that it does not cover the next visit', async () => {
  const { visit, state } = await openPage();
  const { entry, dispose } = visit('A');
  await entry;
  state().openLightbox([{ id: 1, name: 'a.png', url: '/a.png', mime_type: 'image/png', size: 1 }]);
  dispose();
  // The lightbox belongs to the chat, which outlives the session, so `dispose` has to clear it
  // before it returns.
  expect(state().lightbox).toBeNull();
});

test('a conversation that syncs just after the start opens without a request to the site', async () => {
  const { visit, tables, page, lookAgain, sent } = await openPage();
  const { entry, listed } = visit('late');
  // A held pause shows that the first look found nothing. Writing the row earlier could let that
  // look succeed and leave the second one untested.
  await expect.poll(() => page.heldPauses).toHaveLength(1);
  await tables.ai_conversations.put(aiConversationRow('late'));
  await expect.poll(listed).toContain('late');
  await lookAgain();
  expect(await entry).toBe('opened');
  await expect.poll(sent).toEqual(['POST ~/late/mark-read']);
});

test('offline, the chat waits for a conversation that is not on the device', async () => {
  const { visit, connectivity, lookAgain, state, sent } = await openPage();
  connectivity.set(false);
  const { entry } = visit('far');
  await lookAgain();
  // The visit ends as `offline`, the chat remembers which conversation it waits for, and nothing
  // is sent.
  expect([await entry, state().awaitingConnection, sent()]).toEqual(['offline', 'far', []]);
});

test.each(['opened another', 'left the app'])(
  'if the conversation in the address is found after the person %s, nothing changes',
  async (move) => {
    const { visit, lookAgain, requests, state, openId, sent } = await openPage();
    const { entry, dispose } = visit('far');
    // This move comes before the site is asked, while leaving the app comes after the request.
    // Either way the answer arrives too late to be shown.
    if (move === 'opened another') state().setActiveConversation(aiConversation('B'));
    await lookAgain();
    await expect.poll(sent).toEqual(['GET ~/far']);
    if (move === 'left the app') dispose();
    const before = openId();
    requests.requests[0]!.answer({ data: aiConversation('far') });
    // `entry` still reports `opened`, so the unchanged id and the absence of a mark-read request
    // are what prove that the late answer had no effect.
    expect([await entry, openId(), sent()]).toEqual(['opened', before, ['GET ~/far']]);
  },
);
