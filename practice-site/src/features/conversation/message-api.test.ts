/*
 * Runs the conversation requests of the core package against a real practice site, with one new
 * site for each test. The client that openWorkplace returns belongs to lin, and `as` signs in
 * somebody else on the same site, so a test can compare what two people see. Many tests also read
 * or patch the site's tables directly, to check what was stored or to bring about a state that
 * would otherwise take hours. Writes that the site makes a moment later are polled for, not
 * expected at once.
 */
import {
  blockPerson,
  readBlockedPeople,
  unblockPerson,
} from '@velmora/core/conversation/blocks/person-block-requests';
import { customerDisplayName, getCustomerProfileError } from '@velmora/core/conversation/customer';
import { conversationManagerIds } from '@velmora/core/conversation/list/customer-managers';
import { conversationEndpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import * as chats from '@velmora/core/conversation/requests/conversation-requests';
import * as customers from '@velmora/core/conversation/requests/customer-requests';
import { messageEndpoints } from '@velmora/core/conversation/requests/message-endpoints';
import * as messages from '@velmora/core/conversation/requests/message-requests';
import * as scheduled from '@velmora/core/conversation/scheduled/scheduled-message-requests';
import { call } from '@velmora/core/http/endpoint';
import { reportMessage } from '@velmora/core/report/report-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { metadataOf } from './rows';
import { SEEDED_CHATS as CHATS } from './seed/seeded-chats';

/**
 * The options come after the default seeds, so a test can replace them or pass its own clock.
 */
async function openWorkplace(options: Parameters<typeof openSite>[0] = {}) {
  const { site, http } = await openSite({ seeds: ['conversation', 'assets'], ...options });
  const as = async (personId: string) => (await signInOn(site, personId)).http;
  return { site, tables: site.tables, http, as, ...watchConsoleErrors() };
}

/**
 * Far enough ahead that a Scheduled Message does not become due while the test runs.
 */
const inAnHour = () => new Date(Date.now() + 3_600_000).toISOString();

test('a message is saved under its client id, with named mentions, and its attachments follow its row', async () => {
  const { site, tables, http, as } = await openWorkplace();
  // Attachments are held back, so that the time between saving the row and writing its attachments
  // lasts until the test ends it.
  const release = site.services.chat.holdAttachments();
  const fields = {
    content: '@陳柏翰 第一行\n第二行',
    clientId: 'sent',
    mentions: [
      { kind: 'member', id: 'chen' },
      { kind: 'member', id: 'wu' },
    ],
    assetIds: ['asset-dawn', 'asset-quote'],
  } as const;
  // Checked before sending, so that the later check shows that the message is what gave huang the
  // right to read the file.
  expect(site.services.assets.mayRead('huang', 'asset-quote')).toBe(false);

  // The fields mention both chen and wu, but the text names only chen, so one mention is left and
  // it has gained a name.
  expect(await messages.sendConversationMessage(http, CHATS.atrium, fields)).toMatchObject({
    id: 'sent',
    content: fields.content,
    sender: { name: '林怡君' },
    metadata: { mentions: [{ kind: 'member', id: 'chen', name: '陳柏翰' }] },
    pics: [{ asset_id: 'asset-dawn' }],
    files: [{ name: '木作報價單.pdf' }],
  });
  const stored = () => metadataOf(tables.chat_messages.get('sent')!);
  // The answer above already had the picture, while the stored row does not have it yet: the
  // sender gets the whole row and the table starts with the bare one.
  expect(stored().pics).toBeUndefined();
  release();
  await expect.poll(() => stored().pics).toHaveLength(1);
  expect(site.services.assets.mayRead('huang', 'asset-quote')).toBe(true);

  const chen = await as('chen');
  // For chen the message counts as unread until the chat is marked read, which brings the count
  // back to 0.
  expect(await chats.readConversation(chen, CHATS.atrium)).toMatchObject({
    unread_count: 1,
    last_message_sender_id: 'lin',
  });
  await chats.markConversationRead(chen, CHATS.atrium);
  expect(await chats.readConversation(chen, CHATS.atrium)).toMatchObject({ unread_count: 0 });
  expect(await messages.searchConversationMessages(chen, CHATS.atrium, '第二行')).toMatchObject([
    { id: 'sent' },
  ]);

  // In turn: a client id that is already taken, a text of spaces without attachments, and an asset
  // that does not exist.
  const refused = [
    { content: '冒用', clientId: 'sent' },
    { content: ' ', clientId: 'empty' },
    { content: '', clientId: 'x', assetIds: ['unknown'] },
  ];
  for (const each of refused) {
    await expect(messages.sendConversationMessage(chen, CHATS.atrium, each)).rejects.toMatchObject({
      status: 422,
    });
  }
});

test('nobody reads or writes a conversation that they are not in', async () => {
  const { tables, http } = await openWorkplace();
  // The signed-in lin is not in this chat, so each request below meets the same refusal.
  const conversationId = CHATS.chenAndWu;
  const messageId = tables.chat_messages.find({ conversation_id: conversationId })!.id;
  const params = { conversationId, messageId };
  const message = { content: '嗨', clientId: 'x' };

  // allSettled waits for all the requests and keeps each rejection, where Promise.all would stop
  // at the first.
  const outcomes = await Promise.allSettled([
    call(http, conversationEndpoints.read, { params }),
    call(http, conversationEndpoints.update, {
      params,
      body: { title: null, participant_ids: ['lin'], admin_ids: ['lin'] },
    }),
    call(http, conversationEndpoints.toggleStar, { params, look: async () => null }),
    call(http, conversationEndpoints.markRead, { params }),
    call(http, conversationEndpoints.workflowCandidates, { params }),
    messages.sendConversationMessage(http, conversationId, message),
    messages.sendThreadReply(http, messageId, message),
    call(http, messageEndpoints.search, { query: { query: '蛋糕', conversation_id: conversationId } }),
    call(http, messageEndpoints.addReaction, { params, body: { emoji: 'cake' } }),
    scheduled.scheduleMessage(http, conversationId, { content: '嗨', sendAt: inAnHour() }),
    reportMessage(http, messageId, { reason: 'spam', note: null }),
  ]);
  // The expected list is made from the outcomes, so the lengths agree. A request that succeeded
  // has no reason and fails the match.
  expect(outcomes).toMatchObject(outcomes.map(() => ({ reason: { status: 404 } })));
  // A missing conversation is an expected result, so it is not logged.
  expect(await chats.readConversation(http, conversationId)).toBeNull();
});

test('a change that fails is logged and returns nothing, and a read that fails rejects', async () => {
  const { site, http, expectError } = await openWorkplace();
  // No count or method is given, so the disturbance covers the toggle as well as both reads below.
  site.disturb({ answer: { status: 500 } });
  expect(await chats.toggleConversationStar(http, CHATS.atrium, true)).toBeNull();
  await expectError('Error setting is_starred');
  await expect(chats.readConversation(http, CHATS.atrium)).rejects.toThrow();
  await expect(chats.readEmployees(http)).rejects.toThrow();
});

test('a star or an archive mark that the site refuses does not count as stored', async () => {
  const { site, http, expectError } = await openWorkplace();
  // Only POST requests are refused here, so reads still work and the null comes from the refused
  // change itself.
  site.disturb({ method: 'POST', answer: { status: 403 } });
  expect(await chats.toggleConversationStar(http, CHATS.withWu, true)).toBeNull();
  await expectError('Error setting is_starred');
  expect(await chats.toggleConversationArchive(http, CHATS.withWu, true)).toBeNull();
  await expectError('Error setting is_archived');
});

test('a reply or a reaction does not change the last message of the conversation, and a repeated reaction counts once', async () => {
  const { tables, http } = await openWorkplace();
  // The row object is kept, not a copy, for the identity check at the end.
  const before = tables.chat_conversations.get(CHATS.withHuang);
  const messageId = tables.chat_messages.find({ conversation_id: CHATS.withHuang })!.id;
  const reply = await messages.sendThreadReply(http, messageId, { content: '收到', clientId: 'reply' });
  expect(reply.parent_id).toBe(messageId);

  const given = () =>
    tables.chat_message_reactions.where({ message_id: messageId }).map(({ emoji }) => emoji);
  await messages.addReaction(http, messageId, 'star');
  await messages.addReaction(http, messageId, 'star');
  await messages.addReaction(http, messageId, 'cake');
  expect(given()).toEqual(['star', 'cake']);
  await messages.removeReaction(http, messageId, 'star', async () => false);
  expect(given()).toEqual(['cake']);
  // toBe compares identity, so even a write of equal values that puts a new object in the table
  // would fail here.
  expect(tables.chat_conversations.get(CHATS.withHuang)).toBe(before);
});

// The site's star and archive routes flip the stored value, so a request that is simply repeated
// would undo the first. The first case loses one response, which leaves the client unsure whether
// its change was made; the second makes the change before the client asks for it.
test.each([
  ['its response is lost', { loseResponse: true, times: 1 }],
  ['another window has flipped it meanwhile', null],
])('a star, an archive mark and a reaction end as the person wants, also when %s', async (_, disturbance) => {
  const { site, tables, http } = await openWorkplace();
  const messageId = tables.chat_messages.find({ conversation_id: CHATS.withWu })!.id;
  const flips = [
    () => chats.toggleConversationStar(http, CHATS.withWu, true),
    () => chats.toggleConversationArchive(http, CHATS.withWu, true),
    () => messages.addReaction(http, messageId, 'cake'),
  ];
  for (const flip of flips) {
    // The disturbance lasts for one request, so it is set again before each flip. Without one, an
    // extra flip plays the other window.
    if (disturbance) site.disturb({ method: 'POST', ...disturbance });
    else await flip();
    await flip();
  }
  expect(await chats.readConversation(http, CHATS.withWu)).toMatchObject({
    is_starred: true,
    is_archived: true,
  });
  // Exactly one row shows that the reaction was neither doubled nor taken away by the second
  // attempt.
  expect(tables.chat_message_reactions.where({ message_id: messageId, emoji: 'cake' })).toHaveLength(1);
});

test('opening a one-on-one that exists takes it out of the archive, and each person has their own stars and archive', async () => {
  const { http, as } = await openWorkplace();
  const found = await chats.readEmployees(http, { search: '家豪', includeIds: ['wu'] });
  // wu does not match the search and is there only because of includeIds, ahead of chang, who does
  // match.
  expect(found.map(({ id }) => id)).toEqual(['wu', 'chang']);

  const again = await chats.createConversation(http, {
    type: 'internal',
    participantIds: ['chang'],
  });
  // The id is that of the seeded chat, so no second one-on-one was made.
  expect(again).toMatchObject({ id: CHATS.withChang, is_archived: false });
  // isGroup is needed for a group with a single other person, as the site would otherwise open the
  // one-on-one with them.
  const makeGroup = (...participantIds: string[]) =>
    chats.createConversation(http, { type: 'internal', participantIds, isGroup: true });
  const group = await makeGroup('chang');
  expect(group).toMatchObject({
    is_group: true,
    title: null,
    participants: [{ role: 'admin' }, { role: 'member' }],
  });

  expect(await chats.toggleConversationStar(http, group.id, true)).toBe(true);
  expect(await chats.toggleConversationArchive(http, group.id, true)).toBe(true);
  // lin has just set both marks on the group, and chang still sees neither, since each has a
  // participant row of their own.
  expect(await chats.readConversation(await as('chang'), group.id)).toMatchObject({
    is_starred: false,
    is_archived: false,
  });
});

test('only an admin edits a group, and its workflows stay if a save does not mention them', async () => {
  const { http, as } = await openWorkplace();
  const changes = { title: ' 中庭 ', participantIds: ['lin', 'wu'], adminIds: ['wu'] };
  // chen is in the group but not an admin, so the refusal is about the role and not about a
  // missing chat.
  await expect(chats.updateConversation(await as('chen'), CHATS.atrium, async () => changes)).rejects.toThrow(
    '管理員',
  );
  // The people in this save are valid and only the workflow is not. All five participants are
  // still there afterwards, so the refusal came before the first write.
  await expect(
    chats.updateConversation(http, CHATS.atrium, async () => ({ ...changes, workflowIds: ['unknown'] })),
  ).rejects.toMatchObject({ status: 422 });
  expect((await chats.readConversation(http, CHATS.atrium))?.participants).toHaveLength(5);

  const saved = await chats.updateConversation(http, CHATS.atrium, async () => changes);
  expect(saved.title).toBe('中庭');
  // The save does not mention workflows, so weekly-report stays next to the two named people. lin
  // gave up the admin role, which the site allows because wu has it.
  expect(saved.participants?.map((each) => `${each.participant_id} ${each.role}`)).toEqual([
    'lin member',
    'weekly-report member',
    'wu admin',
  ]);
  // The search leaves one candidate, yet weekly-report is still listed as a member although its
  // name does not match.
  expect(await chats.readWorkflowCandidates(http, CHATS.atrium, '庫存')).toEqual({
    data: [{ id: 'stock-alert', name: '庫存提醒', place: '港邊書店' }],
    members: [{ id: 'weekly-report', name: '週報', place: '中庭改造' }],
  });
  // By now lin is only a member, so this save can succeed only if the site does not take the role
  // from adminIds alone.
  expect(
    (await chats.updateConversation(http, CHATS.atrium, async () => ({ ...changes, workflowIds: [] })))
      .participants,
  ).toHaveLength(2);
});

test("a reply to a customer waits in LINE's queue, goes out at once on Facebook, and fails after 24 hours", async () => {
  // Added to the site's clock, so the test can jump ahead without waiting.
  let ahead = 0;
  const { site, tables, http } = await openWorkplace({ now: () => Date.now() + ahead });
  const statusOf = (id: string) => metadataOf(tables.chat_messages.get(id)!).external_send_status;
  const platforms = ['line', 'facebook', 'instagram'] as const;
  // The platform's name serves as the client id and so as the message's id, which lets statusOf
  // look it up directly.
  for (const clientId of platforms)
    await messages.sendConversationMessage(http, CHATS[clientId], { content: '您好', clientId });
  await expect.poll(() => platforms.map(statusOf)).toEqual(['queued', 'sent', 'failed']);

  // A batch whose last reply is over a minute old is due.
  ahead = 61_000;
  // A copy under a new id counts as a new message, so the queue works out its due time again. Its
  // queue time is that of the first reply, now over a minute old, so both go out together.
  tables.chat_messages.put({ ...tables.chat_messages.get('line')!, id: 'one more' });
  await expect.poll(() => ['line', 'one more'].map(statusOf)).toEqual(['sent', 'sent']);

  // The Instagram reply failed because the customer had last written too long ago. A new message
  // from them opens the 24 hours again.
  site.services.chat.customerWrites(CHATS.instagram, { content: '還需要' });
  await messages.sendConversationMessage(http, CHATS.instagram, { content: '好的', clientId: 'in time' });
  await expect.poll(() => statusOf('in time')).toBe('sent');
});

test("a customer's managers are saved, and a refresh returns the customer's name, or why the platform does not tell it", async () => {
  const { tables, http, as } = await openWorkplace();
  // Only people who share a project with wu are offered, and wu is among them.
  expect((await customers.readExternalManagerUsers(await as('wu'))).map(({ id }) => id)).toEqual([
    'lin',
    'wu',
  ]);
  const assign = async (chat: string, id: string) => {
    // The empty list stands for what this window believes the managers were. The request carries
    // only the change, so managers it does not know of are kept.
    const saved = await customers.updateConversationManagers(http, chat, { before: [], changed: [id] });
    return saved.ok && conversationManagerIds(saved.value);
  };
  expect(await assign(CHATS.facebook, 'chen')).toEqual(['chen']);
  // chen can read the chat because becoming a manager also made them a participant.
  expect(await chats.readConversation(await as('chen'), CHATS.facebook)).not.toBeNull();
  // This window does not know yet that a colleague has made 陳柏翰 a manager. Its save must not undo that.
  expect(await assign(CHATS.facebook, 'lin')).toEqual(['lin', 'chen']);
  // A refused save comes back as a result that is not ok instead of a rejection, so assign gives
  // false.
  expect(await assign(CHATS.instagram, 'chen')).toBe(false);

  expect(getCustomerProfileError(await customers.refreshCustomerProfile(http, CHATS.instagram))?.reason).toBe(
    'access_denied',
  );
  // Once the profile has a name, the refresh stores it and clears the error that the refresh
  // before had written.
  tables.platformProfiles.patch(CHATS.instagram, { name: 'Mia' });
  const refreshed = await customers.refreshCustomerProfile(http, CHATS.instagram);
  expect([customerDisplayName(refreshed), getCustomerProfileError(refreshed)]).toEqual(['Mia', null]);
});

test('a Scheduled Message is changed by its writer alone, and goes out when it is due', async () => {
  const { site, tables, http, as } = await openWorkplace();
  const sendAt = inAnHour();
  // A time in the past is refused, even by one millisecond.
  await expect(
    scheduled.scheduleMessage(http, CHATS.atrium, { content: '早', sendAt: site.ago(1) }),
  ).rejects.toMatchObject({ status: 422 });
  const { send_at } = await scheduled.scheduleMessage(http, CHATS.atrium, {
    content: '早',
    sendAt,
    assetIds: ['asset-dawn', 'asset-quote'],
  });
  expect(send_at).toBe(sendAt);
  const { id } = tables.chat_scheduled_messages.where({ conversation_id: CHATS.atrium, content: '早' })[0]!;
  // chen did not write the message, so this leaves it in place: the next step still finds its row.
  await scheduled.deleteScheduledMessage(await as('chen'), id);

  const [file] = metadataOf(tables.chat_scheduled_messages.get(id)!).files as { id: string }[];
  await scheduled.updateScheduledMessage(http, id, { content: '早安', removeFiles: [file!.id] });
  // Moving the time to now makes the message due at once, in place of an hour's wait.
  tables.chat_scheduled_messages.patch(id, { send_at: site.time() });
  // The sent message takes over the id of the Scheduled Message. Until it exists the fallback is
  // an empty object, so the poll goes on.
  await expect
    .poll(() => metadataOf(tables.chat_messages.get(id) ?? {}))
    .toMatchObject({ pics: [{ asset_id: 'asset-dawn' }], files: [] });
  expect([tables.chat_messages.get(id)?.content, tables.chat_scheduled_messages.get(id)]).toEqual([
    '早安',
    undefined,
  ]);
  // The quote was removed before the message went out, so huang, who is in the chat, never gained
  // the right to read it.
  expect(site.services.assets.mayRead('huang', 'asset-quote')).toBe(false);
});

test('"send now" pressed twice sends once, and a message that cannot be sent keeps the reason until it is scheduled for another time', async () => {
  const { tables, http } = await openWorkplace();
  const input = { content: '現在就送', sendAt: inAnHour() };
  const scheduleIn = async (chat: string) => {
    await scheduled.scheduleMessage(http, chat, input);
    return tables.chat_scheduled_messages.where({ conversation_id: chat, content: input.content })[0]!.id;
  };
  const id = await scheduleIn(CHATS.withWu);
  // Both calls start before either has finished, and each gives the same id, so the second press
  // looks like a success too.
  expect(await Promise.all([1, 2].map(() => scheduled.sendScheduledMessageNow(http, id)))).toEqual([id, id]);
  expect(tables.chat_messages.where({ content: input.content })).toHaveLength(1);

  const late = await scheduleIn(CHATS.instagram);
  // The customer's last message on Instagram is more than 24 hours old in the seed, so the site
  // refuses to send the reply.
  await expect(scheduled.sendScheduledMessageNow(http, late)).rejects.toThrow('24 小時');
  expect(tables.chat_scheduled_messages.get(late)?.status).toBe('unsent');
  // A new time alone sets the state back to waiting and clears the reason, and the text is kept.
  await scheduled.updateScheduledMessage(http, late, { sendAt: inAnHour() });
  expect(tables.chat_scheduled_messages.get(late)).toMatchObject({
    status: 'waiting',
    unsent_reason: null,
    content: input.content,
  });
});

test('a person who is blocked twice is listed once, the newest block comes first, and a block can be removed', async () => {
  const { http } = await openWorkplace();
  for (const id of ['chen', 'wu', 'chen']) await blockPerson(http, id);
  // The second block of chen does not move them up, because the row from the first one is kept: wu
  // was blocked after it and so comes first.
  expect((await readBlockedPeople(http)).map(({ name }) => name)).toEqual(['吳思穎', '陳柏翰']);
  // The id a/b was never blocked, so removing it changes nothing. Its slash also shows that an id
  // reaches the site as one part of the path.
  for (const id of ['wu', 'a/b']) await unblockPerson(http, id);
  expect(await readBlockedPeople(http)).toMatchObject([{ user_id: 'chen' }]);
  // lin is the signed-in person, and nobody can block themselves.
  await expect(blockPerson(http, 'lin')).rejects.toMatchObject({ status: 422 });
});
