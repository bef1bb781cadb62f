/*
 * Connects the message list with its reactions, its menu, blocking and reporting, and drives them
 * against a test site with tables. PeopleChat takes its messages from a constant and keeps the
 * blocks in its own state, so the drawn messages don't follow the tables. The tests therefore
 * check both the page and the stored rows. They also delay or refuse single requests, to see what
 * a person gets when the site is slow or fails.
 */
import { blockEndpoints, blockPerson } from '@velmora/core/conversation/blocks/person-block-requests';
import type { Message } from '@velmora/core/conversation/message';
import { messageEndpoints } from '@velmora/core/conversation/requests/message-endpoints';
import { sendThreadReply } from '@velmora/core/conversation/requests/message-requests';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { openApp } from '@velmora/test-kit/apps/open-app';
import {
  sampleConversation,
  sampleMessage,
  sampleParticipant,
  sentBy,
} from '@velmora/test-kit/conversation/sample-messages';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose } from '@velmora/test-kit/input-method';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useMessageMoreActions } from './blocks/use-message-more-actions';
import { MessageList } from './list/message-list';
import { useMessageReactions } from './reactions/use-message-reactions';

const conversation = sampleConversation();
/**
 * The first message belongs to the current user, and the other two share another sender. Only b
 * starts with a reaction, which is not the reader's own.
 */
const MESSAGES: Message[] = [
  sampleMessage('own', sentBy('lin')),
  sampleMessage('a'),
  sampleMessage('b', { reactions: [{ emoji: 'favorite', count: 1, users: [], reacted: false }] }),
];

/** The list with its reactions and its menu, connected as in the conversation app. */
function PeopleChat() {
  const http = useHttpClient();
  const [blockedIds, setBlockedIds] = useState(new Set<string>());
  const [revealedIds, setRevealedIds] = useState(new Set<string>());
  // This has the shape that the menu hook expects, backed by two plain states.
  const blocks = {
    blockedIds,
    revealedIds,
    // The new set holds just this id, so revealing one message hides the one revealed before.
    reveal: (id: string) => setRevealedIds(new Set([id])),
    async block(id: string) {
      // The state changes only after the request succeeds. If it fails, the error goes to the
      // caller and the messages stay visible.
      await blockPerson(http, id);
      setBlockedIds(new Set([id]));
    },
  };
  const { openPicker, toggleReaction, picker } = useMessageReactions({
    http,
    personId: 'lin',
    reader: () => null,
  });
  const { moreActionsOf, renderInPlace, dialogs } = useMessageMoreActions(conversation, {
    http,
    currentUserId: 'lin',
    blocks,
  });
  // The picker and the dialogs are drawn next to the list and not inside a row, so they don't
  // depend on the row that opened them.
  return (
    <main className="flex h-full flex-col">
      <MessageList
        messages={MESSAGES}
        loading={false}
        conversation={conversation}
        senderContext={{ isDraftAIConversation: false, agents: [] }}
        onOpenPictures={() => {}}
        renderInPlace={renderInPlace}
        peopleChat={{
          onOpenThread() {},
          onOpenEmojiPicker: openPicker,
          onToggleReaction: toggleReaction,
          moreActionsOf,
        }}
      />
      {picker}
      {dialogs}
    </main>
  );
}

/**
 * The tables get the same conversation, people and messages that the list draws, so a request
 * about message a finds its row. The reaction on b is not stored, so the table of reactions starts
 * empty.
 */
const openChat = () =>
  openApp({
    app: PeopleChat,
    data: {
      chat_conversations: [{ id: 'c1', type: 'internal' }],
      chat_conversation_participants: ['lin', 'chen'].map((person) => {
        const { id, conversation_id, participant_type, participant_id } = sampleParticipant(person);
        return { id, conversation_id, participant_type, participant_id };
      }),
      chat_messages: MESSAGES.map(({ id, conversation_id, sender_type, sender_id, content }) => ({
        id,
        conversation_id,
        sender_type,
        sender_id,
        content,
      })),
    },
  });

const button = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * The hover comes first because a row has no toolbar until it is reached, and the poll waits for
 * that render. The pressed element is returned so that a test can check where the focus goes
 * later.
 */
async function pressOnToolbar(id: string, name: string) {
  await page.getByText(`訊息 ${id}`).hover();
  const find = () => document.querySelector(`[data-message-id=${id}] [aria-label=${name}]`);
  await expect.poll(find).not.toBeNull();
  const pressed = find()!;
  await userEvent.click(pressed);
  return pressed;
}

it('adds a reaction from a search in the picker, toggles one by its chip, and reports an error', async () => {
  const { site, expectError } = await openChat();
  const reactions = async () =>
    (await site.tables.chat_message_reactions.all()).map((row) => `${row.message_id} ${row.emoji}`);

  const opener = await pressOnToolbar('a', '新增表情');
  await expect.element(page.getByRole('dialog')).toHaveFocus();
  await expectAccessible(page.getByRole('dialog'));
  const box = page.getByPlaceholder('搜尋表情...');
  await box.click();
  // Text that is still being composed must not be searched, or the unfinished sound would bring up
  // the words for no match. The Escape below ends the composition and must leave the picker open,
  // since the next step fills the same box.
  await compose('ㄗ');
  await expect.element(box).toHaveValue('ㄗ');
  await expect.element(page.getByText('找不到符合的表情')).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  // The capitals must still find thumb_up.
  await box.fill('THUMB_UP');
  await page.getByRole('dialog').getByRole('button').first().click();
  await expect.poll(reactions).toEqual(['a thumb_up']);
  // Closing the picker gives the focus back to the very button that opened it, which works only
  // because the toolbar stays mounted.
  await expect.poll(() => document.activeElement).toBe(opener);

  // The site is slow, and the person presses again.
  const held = await site.hold(messageEndpoints.addReaction);
  // Only b draws a reaction from the constant, so this tip belongs to its chip. The reaction added
  // to a is stored but not drawn here.
  const chip = document.querySelector('[data-tip="1 人按了此反應"]')!;
  await userEvent.click(chip);
  await held.arrived();
  await userEvent.click(chip);
  await held.release();
  await expect.poll(reactions).toEqual(['a thumb_up', 'b favorite']);
  // One request was for a and one for b. The second press came while the first was held, and it
  // must not have sent a third.
  await expect.poll(() => site.askedFor(messageEndpoints.addReaction)).toHaveLength(2);

  await site.disturb({ path: messageEndpoints.addReaction.path, answer: { status: 403 }, times: 1 });
  // The drawn reaction still says that the reader hasn't reacted, so this press asks to add once
  // more and meets the refusal.
  await userEvent.click(chip);
  await expect.element(page.getByText('表情沒有更新，請再試一次')).toBeVisible();
  await expectError('Error adding reaction:');

  await pressOnToolbar('a', '新增表情');
  // The earlier search for THUMB_UP must not come back when the picker is opened again.
  await expect.element(box).toHaveValue('');
  await userEvent.keyboard('{Escape}');
  await expect.element(box).not.toBeInTheDocument();

  // The keyboard reaches the newest message first, then the others, and in each its toolbar.
  const newest = document.querySelector<HTMLElement>('[data-message-id][tabindex="0"]')!;
  newest.focus();
  await userEvent.keyboard('{ArrowUp}');
  const above = document.activeElement!;
  expect(above).not.toBe(newest);
  await userEvent.tab();
  // The focus on the row adds its toolbar, and Tab then enters that toolbar before any other row.
  await expect.poll(() => document.activeElement?.ariaLabel).toBe('新增表情');
  expect(above.contains(document.activeElement)).toBe(true);
});

it('reports a message, blocks its sender at the second attempt, and shows one blocked message', async () => {
  const { site } = await openChat();
  await page.getByText('訊息 own').hover();
  const onOwnToolbar = (label: string) =>
    document.querySelector(`[data-message-id=own] [aria-label="${label}"]`);
  // The toolbar has to be there first, since a missing 更多 button would otherwise prove nothing.
  await expect.poll(() => onOwnToolbar('新增表情')).not.toBeNull();
  // One's own message has no rows to offer, and a toolbar without rows leaves out the menu.
  expect(onOwnToolbar('更多')).toBeNull();

  await pressOnToolbar('a', '更多');
  await expect.element(page.getByRole('menu')).toHaveTextContent('檢舉封鎖 陳柏宇');
  await page.getByRole('menuitem', { name: '檢舉' }).click();
  await page.getByRole('radio').first().click();
  await button('送出檢舉').click();
  // The report ends with an offer to block, which must still ask for confirmation in a dialog of
  // its own.
  await button('也封鎖這個人').click();
  await expect.element(page.getByRole('alertdialog', { name: '封鎖 陳柏宇？' })).toBeVisible();

  // Only the first request fails. The dialog has to stay open with its error, so that the same
  // button can be pressed again.
  await site.disturb({ path: blockEndpoints.block.path, answer: { status: 500, body: {} }, times: 1 });
  await button('封鎖').click();
  await expect.element(page.getByText('無法封鎖，請稍後再試。')).toBeVisible();
  await button('封鎖').click();
  // Both messages of the blocked sender are replaced by a button that shows them, and the user's
  // own message is not.
  await expect.poll(() => button('顯示').elements()).toHaveLength(2);
  // The failed attempt left no row, so the retry doesn't make a second one.
  expect(await site.tables.person_blocks.all()).toHaveLength(1);

  // The last button belongs to b. Revealing it must leave a hidden, although both have the same
  // sender.
  await button('顯示').last().click();
  await expect.poll(() => document.querySelector('[data-message-id=b]')?.textContent).toContain('陳柏宇');
  expect(page.getByText('訊息 a').query()).toBeNull();
});

it('sends a thread reply', async () => {
  const { http } = await openChat();
  // The request is sent directly, without the page, and the answer must name the message it
  // replies to as its parent.
  const reply = await sendThreadReply(http, 'a', { content: '收到', clientId: crypto.randomUUID() });
  expect(reply).toMatchObject({ parent_id: 'a', content: '收到' });
});
