/*
 * Drives the chat store against a site that the test plays by hand. A test starts a send or a tool
 * approval without awaiting it, takes the request with `site.next()`, then answers, streams or
 * fails it and checks the fields, the overlay and the store. Awaiting the send before its request
 * is answered would block the test. Rows arrive only when a test calls `sync`, which separates
 * what the response shows from what the synced row shows.
 */
import { messagesOnScreen } from '@velmora/core/conversation/screen/streaming-merge';
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { DRAFT_CONVERSATION_ID as DRAFT } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { saveTaskModelChoice } from '@velmora/core/ai-agent/requests/task-requests';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { FolderPicking } from '@velmora/core/platform/folder-picking';
import { setSiteClockLead } from '@velmora/core/time/site-time';
import { aiConversation, aiPrompt, aiReply } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat, HAND_AGENTS } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { nextTurn } from '@velmora/test-kit/ai-agent/hand-site';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { decideAiToolApproval } from '../approval/ai-tool-approval-view';
import { sendBoxesToTakeOver, sendBoxOnScreen } from '../store/conversation-slice';
import { type AiSend, sendFromSendBox } from './send-from-send-box';

// `void` matters here: Vitest runs a function returned from `beforeEach` as cleanup, and the spy
// is itself a function.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => vi.restoreAllMocks());

/**
 * `CHAT` and `TASK` share the id A, so `TASK` is the same conversation after it has changed its
 * mode. `OTHER` is a different one to move to.
 */
const CHAT = aiConversation('A');
const TASK = aiConversation('A', { mode: 'task' });
const OTHER = aiConversation('B');
/**
 * `PICKED` is what the person chooses in these tests, and `DEFAULT` is what the site returns when
 * nothing was picked.
 */
const PICKED = { id: 'picked', name: '網站' };
const DEFAULT = { id: 'default', name: '預設環境' };
/**
 * The fields that go with a message that may become a task: the id of `PICKED` and the computer id
 * that `openChat` sets up.
 */
const places = { work_folder_id: 'picked', browser_computer_id: 'pc' };

/** The chat store of the desktop program, with an open conversation or a draft. */
function openChat(
  open: Conversation | null,
  {
    picked = true,
    defaultFolder = async () => ({ computerKey: 'k', path: '/a', name: 'a' }),
  }: { picked?: boolean; defaultFolder?: FolderPicking['defaultFolder'] } = {},
) {
  // The computer id and the time zone are fixed, so the tests can compare whole sets of fields.
  const hand = createHandAiChat({
    thisComputer: { id: async () => 'pc', subscribe: () => () => {} },
    currentTimeZone: { zone: () => 'Asia/Taipei' },
    folderPicking: { defaultFolder } as FolderPicking,
  });
  hand.state().seedPicks(HAND_AGENTS);
  if (open) hand.state().setActiveConversation(open);
  // The pick is stored under the id that the send will look up: the open conversation's, or the
  // draft's if none is open.
  if (picked) hand.state().rememberDraftEnvironment(open?.id ?? DRAFT, PICKED);
  const send = (more: Partial<AiSend> = {}) =>
    sendFromSendBox(hand.chat, { content: '嗨', messages: [], ...more });
  return { ...hand, send };
}

/**
 * A reply that waits for an answer about one tool. Its id, `paused`, is also the key under which
 * `toolApprovalMemory` keeps the answer.
 */
const pausedFor = (name: string) =>
  aiReply('paused', { metadata: { tool_approval: { status: 'pending', requests: [{ id: '1', name }] } } });

const picks = { message: '嗨', model: 'auto', thinking_level: 'auto' };
/**
 * The reply's id is new for each message, so any text is accepted here.
 */
const streamed = { ...picks, ai_client_id: expect.any(String), draws_tool_approval: '1' };

// Each row gives the path, the open conversation, what is added to the send and the expected
// fields. The order of the checks shows in two rows: an edit of the last turn wins over `sendMode:
// 'task'`, and an open task ignores `replacesMessageId`. `message: undefined` takes the field out
// of `picks`, because `toEqual` treats undefined as absent.
test.each<[string, Conversation | null, Partial<AiSend>, object]>([
  ['~/stream', null, {}, streamed],
  ['~/stream', null, { sendMode: 'auto' }, { ...streamed, mode: 'auto', ...places }],
  ['~/with-message', null, { sendMode: 'task' }, { ...picks, mode: 'task', ...places }],
  [
    '~/with-message',
    null,
    { coding: true },
    { ...picks, mode: 'task', is_coding: '1', work_folder_id: 'picked' },
  ],
  ['~/A/stream', CHAT, { sendMode: 'auto' }, { ...streamed, mode: 'auto', ...places }],
  [
    '~/A/messages',
    CHAT,
    { sendMode: 'task' },
    { ...picks, message: undefined, content: '嗨', mode: 'task', ...places },
  ],
  [
    '~/A/messages/p/ask-again',
    CHAT,
    { sendMode: 'task', replacesMessageId: 'p', messages: [aiPrompt('p'), aiReply('r')] },
    streamed,
  ],
  // Something was added after the edited prompt, which an edit would delete.
  ['~/A/stream', CHAT, { replacesMessageId: 'p', messages: [aiPrompt('p'), aiPrompt('newer')] }, streamed],
  ['~/A/messages', TASK, { replacesMessageId: 'p' }, { content: '嗨' }],
])(
  'the right fields are sent to %s, and the message counts as not sent if the site fails',
  async (path, open, more, fields) => {
    const { site, send, state } = openChat(open);
    const sent = send(more);
    const request = await site.next();
    expect(request.line).toBe(`POST ${path}`);
    // The first overlay is the person's message. Its `realId` must equal the `client_id` sent, or
    // the synced row could not be matched with what is on screen.
    expect(request.fields).toEqual({
      client_id: state().overlay[0]?.realId,
      time_zone: 'Asia/Taipei',
      ...fields,
    });
    expect(state().sending).toBe(true);

    // The text of a 500 is not passed on, so the reason is null. The 422 answers in the tests
    // below do show their text.
    request.answer({ message: 'Server Error' }, 500);
    expect(await sent).toMatchObject({ ok: false, reason: null });
    expect(state().sending).toBe(false);
  },
);

test.each(['chat', 'task'] as const)(
  'the first message of a new %s names its Agent unless that is the Default Agent, and the draft keeps it while another conversation is open',
  async (sendMode) => {
    // That the Default Agent is not named follows from the table above, whose expected fields
    // contain no `custom_agent_id`.
    const { site, send, state } = openChat(null);
    state().choosePickerAgent('writer');
    state().setActiveConversation(CHAT);
    // The open conversation shows its own Agent, so the choice made for the draft has to come back
    // with `startDraft`.
    expect(state().selectedAgent).toBe('default');
    state().startDraft();
    void send({ sendMode });
    expect((await site.next()).fields.custom_agent_id).toBe('writer');
  },
);

test('a first message that is refused leaves the list with the reason', async () => {
  const { site, send, state } = openChat(null);
  const yearMs = 365 * 86_400_000;
  setSiteClockLead(yearMs);
  // The clock lead outlives this test unless it is reset, and would shift the times in later ones.
  onTestFinished(() => setSiteClockLead(0));
  const sent = send({ sendMode: 'auto' });
  const request = await site.next();
  // The computer's clock is a year behind. The messages are shown among others, which have the site's times.
  for (const { created_at } of state().overlay)
    expect(Date.parse(created_at)).toBeGreaterThan(Date.now() + yearMs / 2);
  // The check above allows for slow runs: with a lead of 365 days, the times must lie more than
  // 182.5 days ahead, while a time taken from the computer's clock would be about now and fail.
  request.answer({ message: '這台電腦不是你的' }, 422);
  expect(await sent).toMatchObject({ ok: false, reason: '這台電腦不是你的' });
  expect(state().overlay).toEqual([]);
});

test.each([
  ['stays', false, { activeConversation: TASK, isDraft: false }],
  ['goes to a new draft', true, { activeConversation: null, isDraft: true }],
])('a message sent with 自動 becomes a task while the person %s', async (_, leaves, onScreen) => {
  // Without a pick, the send first asks the site for the Default Environment. That is why the
  // first request is answered with `DEFAULT` and only the second becomes the stream.
  const { site, send, state } = openChat(null, { picked: false });
  const sent = send({ sendMode: 'auto' });
  (await site.next()).answer({ data: DEFAULT });
  const stream = (await site.next()).stream();
  // The stream is open, but no conversation has been named yet, so there is no id to list.
  expect(state()).toMatchObject({ streamOpen: true, streamingConversationIds: [] });

  await stream.send('conversation', CHAT);
  expect(state()).toMatchObject({
    activeConversation: CHAT,
    streamOpen: true,
    streamingConversationIds: ['A'],
  });
  if (leaves) state().startDraft();
  // The same conversation is named a second time, now as a task. It may replace what is on screen
  // only if it is still open there.
  await stream.send('conversation', TASK);
  await stream.send('task_started', { conversation_id: 'A', message: aiPrompt('row') });
  stream.end();

  expect((await sent).ok).toBe(true);
  // One overlay is left: the person's message, tied to its row. The empty reply has gone, since
  // the stream ended with a task and not with an answer.
  expect(state()).toMatchObject({ ...onScreen, overlay: [{ conversation_id: 'A', realId: 'row' }] });
  expect(state().taskEnvironments).toMatchObject({ A: { environment: DEFAULT } });
});

test.each(['chat', 'task'] as const)(
  'a new %s is not opened if the person has opened another conversation meanwhile, but keeps what they have typed for it',
  async (sendMode) => {
    const { site, send, state } = openChat(null);
    // The box is noted before sending, because what is typed for the new conversation stays under
    // this draft's box until the conversation takes it over.
    const box = sendBoxOnScreen(state());
    void send({ sendMode });
    const request = await site.next();
    state().setActiveConversation(OTHER);

    if (sendMode === 'chat') await request.stream().send('conversation', CHAT);
    else request.answer({ data: { conversation: TASK, user_message: aiPrompt('row') } });

    // The send is not awaited, so the test polls until the message has moved from the draft to
    // conversation A.
    await expect.poll(() => state().overlay[0]?.conversation_id).toBe('A');
    expect(state()).toMatchObject({ activeConversation: OTHER, sending: false });
    state().startDraft();
    expect(sendBoxOnScreen(state())).not.toBe(box);
    state().setActiveConversation(CHAT);
    // Once A is opened it has its own box and lists the draft's box as one to take over.
    expect([sendBoxOnScreen(state()), sendBoxesToTakeOver(state())]).toEqual(['A', [box]]);
  },
);

test.each(['chat', 'task'] as const)(
  'a new %s leaves the next draft open, with the Environment that was picked for it',
  async (sendMode) => {
    const { site, send, state } = openChat(null);
    const box = sendBoxOnScreen(state());
    const sent = send({ sendMode });
    const request = await site.next();
    // From here two drafts exist: the one being sent and the one on screen. Sending state,
    // messages and the pick must stay with the first.
    state().startDraft();
    const nextBox = sendBoxOnScreen(state());
    expect(nextBox).not.toBe(box);
    expect(state().sending).toBe(false);
    expect(messagesOnScreen([], state().overlay, null, [])).toEqual([]);
    expect(state().pickedEnvironments[DRAFT]).toBeUndefined();
    // The person picks the same Environment for the next draft.
    state().rememberDraftEnvironment(DRAFT, PICKED);

    if (sendMode === 'chat') {
      const stream = request.stream();
      await stream.send('conversation', TASK);
      stream.end();
    } else request.answer({ data: { conversation: TASK, user_message: aiPrompt('row') } });

    await sent;
    expect(state()).toMatchObject({ activeConversation: null, isDraft: true });
    // The new pick equals the old one, so clearing by Environment instead of by draft would
    // wrongly remove it.
    expect(state().pickedEnvironments[DRAFT]).toEqual(PICKED);
    state().startDraft();
    // Beginning a draft again keeps the same box, and the first draft's box is not offered to it.
    // Only conversation A may take that one over, as the last check shows.
    expect([sendBoxOnScreen(state()), sendBoxesToTakeOver(state())]).toEqual([nextBox, []]);
    state().setActiveConversation(CHAT);
    expect([sendBoxOnScreen(state()), sendBoxesToTakeOver(state())]).toEqual(['A', [box]]);
  },
);

test('a started task opens with its Environment, and the pictures of its first message stay visible until its row contains them', async () => {
  const { site, send, state, sync } = openChat(null);
  const picture = {
    id: 'asset',
    name: 'a.png',
    url: '/a.png',
    isImage: true,
    mimeType: 'image/png',
    size: 1,
  };
  const sent = send({ sendMode: 'task', assets: [picture] });
  (await site.next()).answer({ data: { conversation: TASK, user_message: aiPrompt('row') } });

  expect((await sent).ok).toBe(true);
  expect(state()).toMatchObject({
    activeConversation: TASK,
    taskEnvironments: { A: { environment: PICKED } },
  });
  // The row arrives without its pictures at first. The overlay must stay until a sync brings them,
  // or they would vanish for a moment.
  await sync('row');
  expect(state().overlay).toMatchObject([{ pics: [{ asset_id: 'asset' }], files: [] }]);
  await sync('row', { pics: [{ id: 1 }] });
  expect(state().overlay).toEqual([]);
});

test('if the first message of a task is refused after another draft was begun, that draft gets its Environment too', async () => {
  const { site, send, state } = openChat(null);
  const sent = send({ sendMode: 'task' });
  const request = await site.next();
  state().startDraft();
  request.answer({ message: '點數不足。' }, 422);
  await sent;
  // The refused draft's box is offered to the draft now open, so its text and its Environment
  // arrive together.
  expect([sendBoxesToTakeOver(state()).length, state().pickedEnvironments[DRAFT]]).toEqual([1, PICKED]);
});

test.each(['sent with 自動', 'allowed to switch'])(
  'a chat that becomes a task after a message was %s keeps the picked Environment until its row has synced',
  async (how) => {
    const { chat, site, send, state } = openChat(CHAT);
    const done = how.includes('自動')
      ? send({ sendMode: 'auto' })
      : decideAiToolApproval(chat, pausedFor('switch_to_task_mode'), { decision: 'approve' });
    // Both ways lead to one stream that names the conversation as a task. Only the sent message
    // also gets `task_started`, because an approval adds no message of the person.
    const stream = (await site.next()).stream();
    await stream.send('conversation', TASK);
    if (how.includes('自動'))
      await stream.send('task_started', { conversation_id: 'A', message: aiPrompt('row') });
    stream.end();
    await done;
    expect(state()).toMatchObject({
      activeConversation: TASK,
      taskEnvironments: { A: { environment: PICKED } },
    });
  },
);

test('a Task Switch changes the mode only if the site accepts it', async () => {
  const { site, send, state } = openChat(CHAT);
  const refused = send({ sendMode: 'task' });
  // After the refusal the conversation is still the chat it was, and the overlay is empty again.
  (await site.next()).answer({ message: '不能切換' }, 422);
  expect(await refused).toMatchObject({ ok: false, reason: '不能切換' });
  expect([state().activeConversation, state().overlay]).toEqual([CHAT, []]);

  const accepted = send({ sendMode: 'task' });
  const request = await site.next();
  // The person picks another Environment before the response arrives.
  state().rememberDraftEnvironment('A', DEFAULT);
  // The request already carried `PICKED`, so that is the task's Environment, whatever was picked
  // while the response was on its way.
  request.answer({ data: aiPrompt('row') });
  await accepted;
  expect(state()).toMatchObject({
    activeConversation: TASK,
    pickedEnvironments: {},
    taskEnvironments: { A: { environment: PICKED } },
  });
});

test.each([
  ['點數不足。', '點數不足。'],
  ['', null],
])(
  'a refused message of a task shows the reason of the site, whatever the status (%j)',
  async (message, reason) => {
    const { site, send } = openChat(TASK);
    const refused = send();
    (await site.next()).answer({ message }, 402);
    expect(await refused).toMatchObject({ ok: false, reason });
  },
);

test('saving a message of a task does not end the sending state of another conversation', async () => {
  const { site, send, state } = openChat(TASK);
  const saved = send();
  const save = await site.next();
  state().setActiveConversation(OTHER);
  // `sending` is about the conversation on screen: A is still saving, but B is not.
  expect(state().sending).toBe(false);

  void send();
  save.answer({ data: aiPrompt('row') });
  await saved;
  // The save for A ended while the message for B was still open. One flag for all conversations
  // would now be false.
  expect(state().sending).toBe(true);
});

test.each(['saved', 'refused'])(
  "a message of a task waits until a pick of the task's model is %s, and is visible meanwhile",
  async (outcome) => {
    const { site, send, state, parts } = openChat(TASK);
    const picked = saveTaskModelChoice(parts.http, TASK.id, { model: 'deep' });
    const sent = send();
    const pick = await site.next();
    // Only the `PUT` of the pick has gone out. The message is held back but already counts as
    // sending and is on screen.
    expect(site.requests.map(({ line }) => line)).toEqual(['PUT ~/A']);
    expect(state()).toMatchObject({ sending: true, overlay: [{ content: '嗨' }] });

    // A refused pick must release the message too, or it would wait forever.
    if (outcome === 'saved') pick.answer({ data: TASK });
    else pick.answer({}, 422);
    expect((await picked).ok).toBe(outcome === 'saved');
    const message = await site.next();
    expect(message.line).toBe('POST ~/A/messages');
    message.answer({ data: aiPrompt('row') });
    expect(await sent).toEqual({ ok: true });
  },
);

test.each([
  ['approve', 'switch_to_task_mode', places],
  ['approve', 'run_command', { browser_computer_id: 'pc' }],
  ['reject', 'switch_to_task_mode', {}],
] as const)(
  'in Chat Mode, the answer "%s" for the tool %s is sent once, and can be given again after a failure',
  async (decision, tool, sent) => {
    const { chat, site, state } = openChat(CHAT);
    // Both answers are given before any response, as with a double click. The single request below
    // shows that the second one was not sent.
    const answers = [1, 2].map(() => decideAiToolApproval(chat, pausedFor(tool), { decision }));
    const request = await site.next();
    expect(site.requests.map(({ line }) => line)).toEqual(['POST ~/A/messages/paused/tool-approval/stream']);
    // The places depend on the answer: a switch to a task needs the Environment and the computer,
    // another approved tool only the computer, and a rejection neither.
    expect(request.fields).toEqual({
      ai_client_id: expect.any(String),
      draws_tool_approval: '1',
      decision,
      ...sent,
    });

    // After the failure `decision` is null again, which lets the person answer once more, and the
    // refusal holds the words to show.
    request.fail();
    await Promise.all(answers);
    expect(state().toolApprovalMemory).toEqual({
      paused: { decision: null, refusal: NO_RESPONSE_WORDS },
    });
  },
);

test.each<[string, Conversation, Partial<AiSend>]>([
  ['streamed', CHAT, {}],
  ['saved for a task', TASK, {}],
])('a %s message whose response was lost counts as sent once its row has synced', async (_, open, more) => {
  const { site, send, sync } = openChat(open);
  const lostLate = send(more);
  const late = await site.next();
  // The row syncs before the response is lost, so the failed request is known to have arrived and
  // the send resolves as ok.
  await sync(late.fields.client_id!);
  late.fail();
  expect(await lostLate).toEqual({ ok: true });
  await nextTurn();

  // This time no row has synced, so the outcome stays unsure and offers `onSavedAfterAll` for a
  // row that turns up later.
  const lost = send(more);
  const request = await site.next();
  request.fail();
  const outcome = await lost;
  expect(outcome).toMatchObject({ ok: false, reason: '沒有收到回應，訊息可能已經送出' });
  const turnedUp = vi.fn<() => void>();
  if (!outcome.ok) outcome.onSavedAfterAll?.(turnedUp);
  // Another message's row must not count as this one.
  await sync('another');
  expect(turnedUp).not.toHaveBeenCalled();

  // If the person sends the message again, it has the same ids as before. So its row is found, and a stop also ends a
  // reply that the first request has started.
  void send({ ...more, clientId: outcome.ok ? undefined : outcome.clientId });
  // The resend first looks for the earlier row, finds none and only then posts. All fields are
  // equal, including both ids.
  expect((await site.next()).fields).toEqual(request.fields);
  await sync(request.fields.client_id!);
  // The listener from the first attempt is called when the row finally syncs, and just once.
  expect(turnedUp).toHaveBeenCalledOnce();
});

test('an edit that is sent again after its response was lost stays visible', async () => {
  const { site, send, state } = openChat(CHAT);
  // The overlay is passed along as part of the messages on screen, so the second attempt sees what
  // the first has left there.
  const edit = (clientId?: string) =>
    send({
      clientId,
      replacesMessageId: 'prompt',
      messages: [aiPrompt('prompt'), aiReply('reply'), ...state().overlay],
    });
  const lost = edit();
  (await site.next()).fail();
  const outcome = await lost;
  void edit(outcome.ok ? undefined : outcome.clientId);
  await site.next();
  // Only the old prompt and its reply are hidden. The resent edit keeps its id, so listing that id
  // here would hide the edit itself.
  expect(state().hiddenMessageIds).toEqual(['prompt', 'reply']);
});

/** A chat in which looking up the folder of the Default Environment lasts until the test ends it. */
function openSlowChat() {
  // Does nothing until the folder is asked for. From then on it ends that lookup, with no folder
  // found.
  let endSearch = () => {};
  const defaultFolder = () => new Promise<null>((resolve) => (endSearch = () => resolve(null)));
  const chat = openChat(CHAT, { picked: false, defaultFolder });
  return {
    ...chat,
    // The method calls the variable when it runs. Returning the variable itself would hand out the
    // first, empty function. The extra turn lets the code that waited go on before a test checks
    // for requests.
    async endSearch() {
      endSearch();
      await nextTurn();
    },
  };
}

test('a message that is stopped while its Environment is looked up is not sent', async () => {
  const { send, state, site, endSearch } = openSlowChat();
  const sent = send({ sendMode: 'auto' });
  state().abortStream();
  expect(await sent).toEqual({ ok: false, reason: null });
  // The lookup ends only after the send has been given up. Going on from there must not post the
  // message after all.
  await endSearch();
  expect({ requests: site.requests, sending: state().sending, overlay: state().overlay }).toEqual({
    requests: [],
    sending: false,
    overlay: [],
  });
});

test('a message that is stopped while it is checked whether the site responds is not sent', async () => {
  const { send, state, site } = openChat(CHAT);
  const endCheck = site.holdCheck();
  const sent = send();
  // Gives the send time to reach the held check, so that the stop falls into that wait.
  await nextTurn();
  state().abortStream();
  expect(await sent).toEqual({ ok: false, reason: null });
  endCheck();
  await nextTurn();
  expect(site.requests).toEqual([]);
});

test('重新產生 and the answer to a question are only sent once the site responds', async () => {
  for (const isAnswer of [false, true]) {
    const { chat, state, site } = openChat(CHAT);
    const endCheck = site.holdCheck();
    if (isAnswer) void decideAiToolApproval(chat, pausedFor('run_command'), { decision: 'reject' });
    else void state().askTurnAgain({ conversationId: 'A', messageId: 'prompt', dropLocalIds: [] });
    await nextTurn();
    // The check is still held, so no request may have gone out yet. Once it ends, the expected one
    // follows.
    expect(site.requests).toEqual([]);
    endCheck();
    const part = isAnswer ? 'paused/tool-approval/stream' : 'prompt/ask-again';
    expect((await site.next()).line).toBe(`POST ~/A/messages/${part}`);
  }
});

test('an approval that is stopped while its Environment is looked up is not sent, and can be given again', async () => {
  const { chat, state, site, endSearch } = openSlowChat();
  const answered = decideAiToolApproval(chat, pausedFor('switch_to_task_mode'), { decision: 'approve' });
  state().abortStream();
  await answered;
  await endSearch();
  expect(site.requests).toEqual([]);
  // Nothing was posted, so the decision is cleared and the person is told to try again.
  expect(state().toolApprovalMemory).toEqual({
    paused: { decision: null, refusal: '沒有送出去，請再試一次。' },
  });
});

test('a message that is stopped after it was sent is not marked as unsent', async () => {
  const { send, state, site } = openChat(CHAT);
  const sent = send();
  await site.next();
  state().abortStream();
  // The stop causes a request of its own, which is answered here. The message had already gone
  // out, so the outcome is unsure instead of not sent.
  (await site.next()).answer({});
  expect(await sent).toMatchObject({ ok: false, reason: '沒有收到回應，訊息可能已經送出' });
});

test('a paused reply can be answered before its row syncs, and stays visible meanwhile', async () => {
  const { chat, site, send, state } = openChat(CHAT);
  const sent = send();
  const asking = await site.next();
  const stream = asking.stream();
  await stream.send('user_message', aiPrompt('prompt'));
  await stream.send('tool_call', { name: 'run' });
  await stream.send('tool_approval_request', {
    requests: [{ id: '1', name: 'run', arguments: {} }],
    expires_at: null,
  });
  stream.end();
  await sent;

  // The second overlay is the paused reply, which has no synced row yet. The path must use its
  // `ai_client_id`, the id its row will have, and not the id of the overlay.
  void decideAiToolApproval(chat, state().overlay[1]!, { decision: 'approve' });
  expect((await site.next()).line).toContain(`/messages/${asking.fields.ai_client_id}/`);
  // The answer adds a third entry, the empty reply that continues the turn, while the paused one
  // stays and is marked as asked.
  expect(state().overlay).toMatchObject([{}, { replyParts: [{ status: 'asked' }] }, { isTyping: true }]);
});

test("the answer to a task's question is sent as JSON and never offline, and the site's refusal is shown", async () => {
  const { chat, site, state, setOnline } = openChat(TASK);
  const answer = () =>
    decideAiToolApproval(chat, pausedFor('run'), { decision: 'approve', allowFolder: true });
  setOnline(false);
  await answer();
  setOnline(true);

  const answered = answer();
  const request = await site.next();
  // The count of one also covers the first answer, which was given offline and sent nothing.
  expect([site.requests.length, request.json]).toEqual([1, { decision: 'approve', allow_folder: true }]);
  request.answer({ message: '已過期' }, 422);
  await answered;
  expect(state().toolApprovalMemory.paused).toEqual({ decision: null, refusal: '已過期' });
});
