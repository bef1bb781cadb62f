/*
 * Runs two devices against one site to follow a message from sending to reading. Both devices
 * write through HTTP requests, while every check reads the local store of `lin`. A change is
 * therefore only visible once the sync has brought it back, which is why the checks after a
 * request poll.
 */
import { markConversationRead } from '@velmora/core/conversation/requests/conversation-requests';
import { addReaction, sendConversationMessage } from '@velmora/core/conversation/requests/message-requests';
import { openDevice } from '@velmora/test-kit/site/open-device';
import { expect, test } from 'vitest';
import { SEEDED_CHATS as CHATS } from '../../../../practice-site/src/features/conversation/seed/seeded-chats';
import { readConversations } from './conversation-reads';
import { readConversationMessages, subscribeConversationMessages } from './message-reads';

test("what one person sends arrives on the other's device, and other people's chats do not", async () => {
  const lin = await openDevice({ seed: ['conversation'] });
  const chen = await openDevice({ site: lin.site, as: 'chen' });
  await lin.connect();
  const queries = lin.localChatStore.queryBuilder();
  const unread = async () =>
    (await readConversations(queries, 'lin')).find(({ id }) => id === CHATS.withChen)?.unread_count;
  const last = async () => (await readConversationMessages(queries, CHATS.withChen, 'lin')).at(-1);

  // Both first syncs must have ended, or the empty result for the other chat would only show that
  // its rows had not arrived yet.
  for (const id of [CHATS.withChen, CHATS.chenAndWu]) {
    await (await subscribeConversationMessages(lin.store.powerSync()!, id)).waitForFirstSync();
  }
  expect(await readConversationMessages(queries, CHATS.chenAndWu, 'lin')).toEqual([]);
  expect(await unread()).toBe(1);

  // While attachments are held, the message arrives with empty `files`; its file follows after
  // `release`.
  const release = await lin.site.services.chat.holdAttachments();
  const asset = await lin.site.services.assets.make({ ownerId: 'chen', name: 'a.txt', content: 'a' });
  await sendConversationMessage(chen.http, CHATS.withChen, {
    content: '',
    clientId: 'new',
    assetIds: [asset.id],
  });
  await expect.poll(last).toMatchObject({ id: 'new', files: [], sender: { name: '陳柏翰' } });
  await release();
  await addReaction(lin.http, 'new', 'star');
  await expect
    .poll(last)
    .toMatchObject({ files: [{ name: 'a.txt' }], reactions: [{ emoji: 'star', reacted: true }] });

  // The seeded chat began with 1 unread message and the new one makes 2, so the reaction adds
  // nothing.
  expect(await unread()).toBe(2);
  await markConversationRead(lin.http, CHATS.withChen);
  await expect.poll(unread).toBe(0);
});
