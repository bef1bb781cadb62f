/*
 * Runs the stores of a visit in a browser against a test site with seeded conversations, and
 * checks what they show when answers are late, lost or refused. Each test starts with visit, which
 * builds the chat store and a session around it and waits until the open conversation has settled.
 * The tests then act through the stores and flows, while they hold requests or the sync, disturb
 * answers, or change rows in the tables of the site. Saved rows reach the stores by sync, so many
 * results are polled instead of read at once.
 */
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { conversationManagerIds } from '@velmora/core/conversation/list/customer-managers';
import { lateResults } from '@velmora/core/workspace/late-result';
import { recordOtherAction } from '@velmora/core/web/press/at-press';
import {
  conversationEndpoints,
  customerEndpoints,
} from '@velmora/core/conversation/requests/conversation-endpoints';
import { closeWithPage } from '@velmora/core/web/leave/dialogs-of-page';
import { messageEndpoints } from '@velmora/core/conversation/requests/message-endpoints';
import { SEND_UNSURE_NOTICE } from '@velmora/core/conversation/send-box/chat-send';
import { scheduledMessageEndpoints } from '@velmora/core/conversation/scheduled/scheduled-message-requests';
import type { Toast } from '@velmora/core/workspace/toast';
import { createWebConnectivity } from '@velmora/core/web/platform/web-connectivity';
import { colleagueWrites, SEEDED_CHATS as CHATS } from '@velmora/test-kit/conversation/conversation-screen';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { openDevice } from '@velmora/test-kit/site/open-device';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { describe, expect, onTestFinished, test } from 'vitest';
import type { ChatParts } from '../../chat/chat-parts';
import { createConversationChatStore } from '../chat/conversation-chat-store';
import { createCustomerManagersStore } from '../customer/customer-managers-store';
import { createCustomerProfileRefreshStore } from '../customer/customer-profile-refresh-store';
import { createExternalProfileWarning } from '../customer/external-profile-warning';
import { createInternalConversation } from '../flows/create-internal-conversation';
import {
  toggleOpenConversationArchive,
  toggleOpenConversationStar,
} from '../flows/open-conversation-toggles';
import { saveChannel } from '../flows/save-channel';
import { startTaskbarCount } from '../taskbar/start-taskbar-count';
import { createThreadStore } from '../thread/thread-store';
import { THREAD_OPEN_WAIT_MS } from '../thread/wait-for-thread-parent';
import { createConversationChatSession } from './conversation-chat-session';
import { createConversationListStore } from './conversation-list-store';
import { followListedRow } from './follow-listed-row';

/**
 * Opens the given conversation as lin. The returned open and listed read the state at each call,
 * so a test sees the present row and not the one from the start. Both can yield nothing in spite
 * of their exclamation mark, and the tests about removal compare with undefined and null.
 */
async function visit(conversationId: string) {
  const { expectError } = watchConsoleErrors();
  const { site, http, localChatStore, connect } = await openDevice({ seed: ['conversation'] });
  const config = await connect();
  const parts: ChatParts = {
    http,
    currentUser: { id: 'lin', name: '林怡君', avatarUrl: null },
    connectivity: createWebConnectivity(),
    newMessageId: () => crypto.randomUUID(),
    filePreviews: { revoke() {} },
    visibility: { isVisible: () => true },
    showMessageAlert() {},
  };
  const chat = createConversationChatStore(parts);
  const session = createConversationChatSession(parts, chat);
  // The session leaves the chat store running, so that one is disposed separately. It goes last
  // because the session still calls it while it is disposed.
  onTestFinished(() => {
    session.dispose();
    chat.getState().dispose();
  });
  await session.start(localChatStore, conversationId);

  const { stores } = session;
  const listed = (id: string) => stores.list.getState().conversations.find((one) => one.id === id)!;
  // Opening a conversation marks it as read. Waiting for the zero keeps this change from arriving
  // in the middle of a test. The row itself may not be listed yet at the first poll.
  await expect.poll(() => listed(conversationId)?.unread_count).toBe(0);
  await expect.poll(() => stores.messages.getState().loading).toBe(false);
  return {
    ...stores,
    site,
    config,
    reader: localChatStore,
    parts,
    chat,
    listed,
    expectError,
    panelParts: { http, applyUpdatedConversation: chat.getState().applyUpdatedConversation },
    open: () => chat.getState().activeConversation!,
    select: (id: string) => chat.getState().selectConversation(listed(id)),
  };
}

describe('the open conversation', () => {
  test('a message that is being sent belongs to its own conversation', async () => {
    const { site, chat, messages, select } = await visit(CHATS.withChen);
    // The first value tells whether the open conversation is sending, the second whether its last
    // message is the new one.
    const shows = () => [chat.getState().sending, messages.getState().messages.at(-1)?.content === '在路上'];
    const held = await site.hold(messageEndpoints.send);
    const sending = chat.getState().sendMessage({ content: '在路上' });
    // Nothing was awaited since the call, so the message must be shown before the site has
    // answered.
    expect(shows()).toEqual([true, true]);
    await select(CHATS.withWu);
    expect(shows()).toEqual([false, false]);
    await select(CHATS.withChen);
    expect(shows()).toEqual([true, true]);

    await held.release();
    expect(await sending).toMatchObject({ ok: true });
    // Once the overlay is empty, the last check can only find the message among the saved ones.
    await expect.poll(() => chat.getState().overlay).toEqual([]);
    expect(shows()).toEqual([false, true]);
  });

  test('stays while a dialog is open over it, also if the person is removed from the group', async () => {
    const { site, chat, listed } = await visit(CHATS.harbour);
    // Registers an open dialog. The returned function tells that it was closed.
    const closeDialog = closeWithPage(() => {});
    const participants = site.tables.chat_conversation_participants;
    const own = await participants.find({ conversation_id: CHATS.harbour, participant_id: 'lin' });
    await participants.remove(own!.id);
    // The row leaves the list first. Only then does the next check prove that the dialog keeps the
    // conversation open, and that closing the dialog lets it go.
    await expect.poll(() => listed(CHATS.harbour)).toBeUndefined();
    expect(chat.getState().activeConversation?.id).toBe(CHATS.harbour);
    closeDialog();
    await expect.poll(() => chat.getState().activeConversation).toBeNull();
  });

  test('a saved star and manager are not reverted by an older row', async () => {
    const { site, parts, chat, list, open, panelParts } = await visit(CHATS.line);
    const managers = createCustomerManagersStore(panelParts);
    managers.getState().follow(open());
    // Without sync, the new manager and star are known only from the answers of the site, and no
    // synced row replaces the list that is set by hand below.
    await site.sync.hold();
    await managers.getState().toggle('wu');
    await toggleOpenConversationStar(parts, chat);

    // These copies still have the old star and managers, but a new preview. The open conversation
    // must take the preview and keep the two saved values.
    const older = list.getState().conversations.map((row) => ({ ...row, last_message_preview: '較舊的列' }));
    list.setState({ conversations: older });
    expect(open()).toMatchObject({ is_starred: true, last_message_preview: '較舊的列' });
    expect(conversationManagerIds(open())).toEqual(['lin', 'wu']);

    // The same in the other direction: the star is now saved as removed, and a row that still has
    // it must not bring it back.
    await toggleOpenConversationStar(parts, chat);
    list.setState({ conversations: older.map((row) => ({ ...row, is_starred: true })) });
    expect(open().is_starred).toBe(false);
  });

  test('clicking the star twice sends one request, which does not change the next conversation', async () => {
    const { site, parts, chat, open, select } = await visit(CHATS.withChen);
    const held = await site.hold(conversationEndpoints.toggleStar);
    const first = toggleOpenConversationStar(parts, chat);
    // This can be awaited although the site holds the request, because the second click sends none
    // of its own.
    await toggleOpenConversationStar(parts, chat);
    await select(CHATS.withWu);
    await held.release();
    await first;
    // The answer for the first conversation arrives while this one is open and must not put a star
    // on it.
    expect(open()).toMatchObject({ id: CHATS.withWu, is_starred: false });
    await expect.poll(() => site.askedFor(conversationEndpoints.toggleStar)).toHaveLength(1);
  });

  test('is closed when it is archived, unless the person is already writing in it', async () => {
    const { site, parts, chat, open } = await visit(CHATS.atrium);
    const held = await site.hold(conversationEndpoints.toggleArchive);
    const archiving = toggleOpenConversationArchive(parts, chat);
    // The request has to be on its way before the other action is recorded, since only an action
    // after the click counts as going on with the conversation.
    await held.arrived();
    recordOtherAction();
    await held.release();
    await archiving;
    expect(open()).toMatchObject({ id: CHATS.atrium, is_archived: true });

    // The first call takes the conversation out of the archive. The second archives it again with
    // no other action in between, and this time it is closed.
    await toggleOpenConversationArchive(parts, chat);
    expect(open().is_archived).toBe(false);
    await toggleOpenConversationArchive(parts, chat);
    expect(chat.getState().activeConversation).toBeNull();
  });

  test('a group and its thread are closed when the person was removed from it', async () => {
    const { site, chat, messages, thread } = await visit(CHATS.atrium);
    thread.getState().openThread(messages.getState().messages.at(-1)!);
    // Removing the participant row of lin is how the site takes the person out of the group. The
    // list then loses the conversation by sync.
    const own = await site.tables.chat_conversation_participants.find({
      conversation_id: CHATS.atrium,
      participant_id: 'lin',
    });
    await site.tables.chat_conversation_participants.remove(own!.id);
    await expect.poll(() => chat.getState().activeConversation).toBeNull();
    // The session passes closeThread to followListedRow, which is how the thread goes together
    // with its conversation.
    expect(thread.getState().open).toBe(false);
  });

  test('a group is closed once all rows are read, if the person was removed from it before', async () => {
    const { chat, open } = await visit(CHATS.atrium);
    // This list is never started, so its rows and isKnown change only where the test sets them.
    // The list of the session still has the row and does not close the conversation.
    const list = createConversationListStore({ currentUserId: 'lin' });
    list.setState({ conversations: [open()] });
    onTestFinished(followListedRow(chat, list, () => {}));
    // An empty list that is not yet known may simply be unread, so the missing row does not count
    // as a removal before isKnown is true.
    list.setState({ conversations: [] });
    expect(open().id).toBe(CHATS.atrium);
    list.setState({ isKnown: true });
    expect(open()).toBeNull();
  });

  test('a new conversation opens, unless the person has opened something else meanwhile', async () => {
    const { site, parts, chat, open, select } = await visit(CHATS.withChen);
    const missed: string[] = [];
    const create = (title: string) => {
      const group = { participantIds: ['wu'], isGroup: true, title, shownTitle: title };
      createInternalConversation(parts, chat, group, (words) => missed.push(words));
      // The flow itself is not awaited. Its promise is kept in newChat while the group is being
      // created, and the test waits for that one.
      return chat.getState().newChat!.created;
    };
    await create('採購');
    expect([open().title, chat.getState().newChat]).toEqual(['採購', null]);

    const held = await site.hold(conversationEndpoints.create);
    const creating = create('慢的');
    // The choice of the person comes after the click on create, so the late group must not take
    // its place.
    await select(CHATS.withWu);
    await held.release();
    await creating;
    expect(open().id).toBe(CHATS.withWu);

    await site.disturb({ path: conversationEndpoints.create.path, answer: { status: 403 }, times: 1 });
    // The expectation is attached before the next await, so that the rejection has a handler
    // whenever it comes.
    const refused = expect(create('不行')).rejects.toThrow();
    await select(CHATS.withWu);
    await refused;
    // Over all three creations the callback is called once.
    expect(missed).toHaveLength(1);
  });

  test('a channel is saved under its own id, and a refusal is reported', async () => {
    const { site, parts, chat, open } = await visit(CHATS.harbour);
    const changes = async () => ({ title: '新名字', participantIds: ['lin', 'chen'], adminIds: ['lin'] });
    // The channel that is saved is not the open one, which shows that the given id decides and not
    // the active conversation.
    await saveChannel(parts, chat, CHATS.atrium, changes);
    expect((await site.tables.chat_conversations.get(CHATS.atrium))?.title).toBe('新名字');
    await expect(saveChannel(parts, chat, CHATS.harbour, changes)).rejects.toThrow();
    // Neither the save of the other channel nor the refused one may change the title that is shown
    // here.
    expect(open().title).toBe('港邊書店');
  });
});

test('a message whose response was lost is found by its words if the site has given it another id, and is not sent again', async () => {
  const { site, chat, expectError } = await visit(CHATS.withWu);
  // With a clientId the call repeats an earlier message. Without one it says the same words as a
  // new message.
  const say = (clientId?: string) => chat.getState().sendMessage({ content: '好', clientId });
  const said = () => site.tables.chat_messages.where({ content: '好' });

  // If the messages of the conversation were first asked for during the hold, the new one would be among them.
  await expect.poll(async () => JSON.stringify(await site.sync.asked())).toContain(CHATS.withWu);
  // The lost message must not be confirmed by its synced row before the test has looked at the
  // failure.
  await site.sync.hold();
  await site.disturb({ path: messageEndpoints.send.path, loseResponse: true, times: 1 });
  const lost = await say();
  if (lost.ok) throw new Error('The row has not synced yet.');
  expect(lost.reason).toBe(SEND_UNSURE_NOTICE);
  await expectError('Error sending message:');
  // The site did save the message, only its response was lost. The row is put back under another
  // id, so that it can no longer be found by the id of the client and only its words are left.
  const [row] = await said();
  await site.tables.chat_messages.remove(row!.id);
  await site.tables.chat_messages.put({ ...row!, id: 'chosen-by-the-site' });
  await site.sync.release();
  // Resolves when the chat store reports that the message was saved after all, which needs the
  // sync to be released first.
  await new Promise<void>((resolve) => lost.onSavedAfterAll!(resolve));

  // Pressing send again for the lost message succeeds without a second row. The same words without
  // its clientId are a message of their own and make the second row.
  expect(await say(lost.clientId)).toMatchObject({ ok: true });
  expect(await said()).toHaveLength(1);
  expect(await say()).toMatchObject({ ok: true });
  expect(await said()).toHaveLength(2);
});

test('on a line with gaps, each message of two people arrives once, and in the order of its sender', async () => {
  const { site, chat, expectError } = await visit(CHATS.withWu);
  const { path } = messageEndpoints.send;
  const spoken: string[] = [];
  for (let turn = 0; turn < 8; turn++) {
    // The number of disturbed requests goes 1, 2, 3 and starts again. Turn 2 loses three
    // responses, turn 3 cuts one request, turn 5 cuts three.
    const times = 1 + (turn % 3);
    await site.disturb(turn % 2 === 0 ? { path, loseResponse: true, times } : { path, cut: true, times });
    // 好 is the same in each turn, so a message that is recognised by its words could be mistaken
    // for one of an earlier turn. The other two differ by turn.
    const words = ['好', `${turn} 乙`, `${turn} 丙`];
    spoken.push(...words);
    // Not awaited yet, so that the colleague writes while the person is sending. It is awaited at
    // the end of the turn, which keeps the answers in the order of the turns.
    const answered = colleagueWrites(site, CHATS.withWu, `${turn} 收到`);
    for (const content of words) {
      // The pauses of a test are too short for every row to sync meanwhile. The person then presses 再送一次.
      for (let outcome = await chat.getState().sendMessage({ content }); !outcome.ok;) {
        await expectError('Error sending message:');
        // The clientId of the failed attempt ties the new one to it, so that a message that was
        // saved without a response does not arrive twice.
        outcome = await chat.getState().sendMessage({ content, clientId: outcome.clientId });
      }
    }
    await answered;
  }
  const rows = await site.tables.chat_messages.where({ conversation_id: CHATS.withWu });
  const inOrder = rows.toSorted((a, b) => a.created_at!.localeCompare(b.created_at!));
  const saidBy = (isOwn: boolean) =>
    inOrder.filter(({ sender_id }) => (sender_id === 'lin') === isOwn).map(({ content }) => content);
  // Eight turns with three texts make 24, so the last 24 own rows are compared and seeded ones
  // before them are left out. A doubled, missing or swapped row would break the equality.
  expect(saidBy(true).slice(-spoken.length)).toEqual(spoken);
  expect(saidBy(false).slice(-8)).toEqual(Array.from({ length: 8 }, (_, turn) => `${turn} 收到`));
});

describe('a thread', () => {
  test('shows its replies, and closes when it is pressed again or another conversation is opened', async () => {
    const { site, chat, messages, thread, select } = await visit(CHATS.atrium);
    const parent = messages.getState().messages.find((message) => message.thread?.replies_count === 3)!;
    // These functions can be kept, but the state has to be read anew with getState after each
    // change.
    const { openThread, showThread, sendReply } = thread.getState();
    openThread(parent);
    // The thread is open with its parent at once, while the replies are still loading.
    expect(thread.getState()).toMatchObject({ open: true, loading: true, parent });
    await expect.poll(() => thread.getState().replies).toHaveLength(3);

    const [first] = thread.getState().replies;
    expect(await sendReply({ content: '收到' })).toMatchObject({ ok: true });
    await expect.poll(() => thread.getState().replies.at(-1)?.content).toBe('收到');
    // Compares the object itself: a reply that did not change keeps its identity when another one
    // arrives.
    expect(thread.getState().replies[0]).toBe(first);

    // openThread works as a switch. For the parent that is already open it closes the thread, and
    // the next call opens it again.
    openThread(parent);
    expect(thread.getState().open).toBe(false);
    openThread(parent);

    const held = await site.hold(messageEndpoints.reply);
    const reply = sendReply({ content: '在路上' });
    const other = messages.getState().messages.find(({ id }) => id !== parent.id)!;
    // While the reply is held, the other thread is not sending but the one of the parent is. This
    // gives false and true, and the last value is false after the release.
    const sendingIn = [other, parent].map((shown) => {
      showThread(shown);
      return thread.getState().sending;
    });
    await held.release();
    await reply;
    expect([...sendingIn, thread.getState().sending]).toEqual([false, true, false]);

    // Having no active conversation does not close the thread. Opening a different conversation
    // does, and also empties the replies.
    chat.getState().clearActiveConversation();
    expect(thread.getState().open).toBe(true);
    await select(CHATS.withWu);
    expect(thread.getState()).toMatchObject({ open: false, replies: [] });
  });

  test('opened by id waits for its first message, until the time is up or another conversation is opened', async () => {
    const { site, parts, chat, reader, select } = await visit(CHATS.withChen);
    // The waiting time passes only when the test says so, which is why this test makes a thread
    // store of its own.
    const timers = createHandTimers();
    const thread = createThreadStore(parts, chat, timers);
    const { start, dispose, openThreadById } = thread.getState();
    start(reader);
    onTestFinished(dispose);

    // No message has this id, so the call ends only because the whole waiting time passes.
    const never = openThreadById(CHATS.withChen, 'never');
    await timers.pass(THREAD_OPEN_WAIT_MS);
    await never;
    // The wait begins before the message is written, and its arrival ends the wait without any
    // time passing.
    const late = openThreadById(CHATS.withChen, 'late');
    await colleagueWrites(site, CHATS.withChen, '晚到', { id: 'late' });
    await late;
    await openThreadById(CHATS.withChen, 'late');
    expect(thread.getState().parent?.content).toBe('晚到');

    // The hand timers do not move here, so the wait can only end because another conversation is
    // opened.
    await Promise.all([openThreadById(CHATS.withChen, 'never'), select(CHATS.withWu)]);
    expect(thread.getState().open).toBe(false);

    // The toast that offers a late thread is pressed when another conversation is open.
    const offers: Toast[] = [];
    // The handler is shared by the whole module, so it is taken away again when the test ends.
    lateResults.handler = { showToast: (toast) => offers.push(toast), openAddress() {} };
    onTestFinished(() => void (lateResults.handler = null));
    await select(CHATS.withChen);
    const offered = openThreadById(CHATS.withChen, 'late');
    // The person did something else after asking for the thread, so it is offered in a toast and
    // not simply opened.
    recordOtherAction();
    await offered;
    await select(CHATS.withWu);
    // The button has to bring back the conversation of the thread as well, since another one is
    // open by now.
    offers[0]!.action!.run();
    expect(thread.getState()).toMatchObject({ open: true, parent: { id: 'late' } });
    expect(chat.getState().activeConversation?.id).toBe(CHATS.withChen);
  });
});

test('a scheduled message is listed, changed and sent, and a refusal is explained', async () => {
  const { site, scheduled, messages } = await visit(CHATS.withWu);
  const { schedule, edit, sendNow, remove } = scheduled.getState();
  const target = { conversationId: CHATS.withWu };
  // Matches 稍後 as well as the changed 稍後見, so the same message is found before and after the edit.
  const own = () => scheduled.getState().messages.find(({ content }) => content.startsWith('稍後'));

  // 86,400,000 milliseconds are one day.
  const tomorrow = new Date(Date.now() + 86_400_000).toISOString();
  expect(await schedule(target, { content: '稍後' }, tomorrow)).toMatchObject({ scheduled: true });
  await expect.poll(own).toBeDefined();
  const { id } = own()!;
  expect(await edit(id, { content: '稍後見' })).toEqual({ done: true });
  expect(await sendNow(id)).toEqual({ done: true });
  // Sending moves the message: it leaves the scheduled ones and becomes the last message of the
  // conversation.
  await expect
    .poll(() => [own(), messages.getState().messages.at(-1)?.content])
    .toEqual([undefined, '稍後見']);

  // Trying again later cannot help with a time that has passed, so the refusal must not suggest
  // it.
  const past = await schedule(target, { content: '太晚' }, '2020-01-01T00:00:00Z');
  expect(past).toEqual({ scheduled: false, refusal: expect.not.stringContaining('請稍後再試') });
  await site.disturb({ path: `/api/message/scheduled-messages/${id}`, cut: true });
  expect(await remove(id)).toEqual({ done: false, refusal: NO_RESPONSE_WORDS });

  // One response is lost, yet the result must be the same as for an answered request, with the
  // time that was asked for.
  await site.disturb({ path: scheduledMessageEndpoints.schedule.path, loseResponse: true, times: 1 });
  expect(await schedule(target, { content: '只排一次' }, tomorrow)).toEqual({
    scheduled: true,
    sendAt: tomorrow,
  });
});

describe('a customer', () => {
  test('after a failed save, the old managers are selected again, and clicks during the save do nothing', async () => {
    const { site, open, panelParts, expectError } = await visit(CHATS.line);
    const managers = createCustomerManagersStore(panelParts);
    const { follow, toggle } = managers.getState();
    follow(open());
    await site.disturb({
      path: `/api/message/conversations/${CHATS.line}/managers`,
      answer: { status: 500 },
    });
    const saving = toggle('wu');
    // The first save is still running, so this click is ignored and lin stays selected.
    await toggle('lin');
    // A new object of the same conversation, as an updated row would bring, must not reset the
    // selection during the save.
    follow({ ...open() });
    expect(managers.getState()).toMatchObject({ selectedIds: ['lin', 'wu'], saving: true });
    await saving;
    // The failure brings back the managers from before the click, so wu is gone again.
    expect(managers.getState()).toMatchObject({ selectedIds: ['lin'], saving: false });
    await expectError('Error updating conversation managers:');
  });

  test('keeps the name and the managers that the site leaves out of a response', async () => {
    const { site, open, panelParts } = await visit(CHATS.line);
    const { title, metadata } = open();
    const { follow, toggle } = createCustomerManagersStore(panelParts).getState();
    follow(open());
    // The answer has only an id and a type. It is merged into the open conversation, and the
    // missing fields must not be emptied.
    await site.disturb({
      path: `/api/message/conversations/${CHATS.line}/managers`,
      answer: { body: { data: { id: CHATS.line, type: 'external' } } },
    });
    await toggle('wu');
    expect(open()).toMatchObject({ title, metadata });
  });

  test('if the profile cannot be refreshed, only its own conversation shows that, with the reason of the platform', async () => {
    const { site, panelParts } = await visit(CHATS.instagram);
    const store = createCustomerProfileRefreshStore(panelParts);
    const { follow, refresh } = store.getState();
    follow(CHATS.instagram);
    const left = refresh();
    // Returns without a request of its own, because the first refresh is still running. The count
    // of one request below confirms it.
    await refresh();
    // The first refresh ends while another conversation is followed, so its failure must not
    // appear there.
    follow(CHATS.line);
    await left;
    expect(store.getState()).toMatchObject({ refreshing: false, failure: null });
    await expect.poll(() => site.askedFor(customerEndpoints.refreshProfile)).toHaveLength(1);

    follow(CHATS.instagram);
    await refresh();
    expect(store.getState().failure).toBe(
      '平台不讓這個 app 讀取客戶名稱。（平台訊息：User profile access is not granted.）',
    );
  });

  test('whose name is missing causes one warning', async () => {
    const { conversations } = (await visit(CHATS.line)).list.getState();
    const warnings: string[] = [];
    const { check } = createExternalProfileWarning((text) => warnings.push(text));
    // The second check sees the same rows and adds no warning.
    check(conversations);
    check(conversations);
    expect(warnings).toEqual([expect.stringContaining(CHATS.instagram)]);
  });
});

test('the taskbar is only updated when the number changes, and archived conversations do not count', async () => {
  const { site, config, reader, listed } = await visit(CHATS.atrium);
  const shown: { count: number }[] = [];
  const taskbar = { show: async (count: { count: number }) => void shown.push(count) };
  // Starting resolves to the function that stops the updates, which is run when the test ends.
  onTestFinished(await startTaskbarCount({ config, taskbar, openReader: async () => reader }));
  await expect
    .poll(() => shown)
    .toEqual([{ count: 3, label: '3', image: expect.stringMatching(/^data:image\/png;/) }]);

  await colleagueWrites(site, CHATS.withChang, '已封存', { senderId: 'chang' });
  // This conversation is archived. Waiting until its message is counted in the row makes sure that
  // the taskbar had its chance to react before the next message comes.
  await expect.poll(() => listed(CHATS.withChang).unread_count).toBe(1);
  await colleagueWrites(site, CHATS.withChen, '在嗎');
  // Going straight from 3 to 4 shows that the archived message caused neither a higher number nor
  // a repeated update.
  await expect.poll(() => shown.map(({ count }) => count)).toEqual([3, 4]);
});
