/*
 * Rerenders the hook in a browser and checks which texts reach the screen reader. A recorder takes
 * the place of document.ariaNotify until the test ends, and heard empties it after each rerender,
 * so that a step sees only what it caused. The steps build on one another, because the hook
 * remembers the last thing it heard.
 */
import type {} from '@velmora/core/web/tell-screen-reader';
import type { Message } from '@velmora/core/conversation/message';
import { sampleMessage, SENT_BY_AI } from '@velmora/test-kit/conversation/sample-messages';
import { expect, onTestFinished, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useSpokenMessages } from './use-spoken-messages';

test('only what arrives in the open conversation is spoken, and a reply only once it is finished', async () => {
  const said: string[] = [];
  const { ariaNotify } = document;
  // The words have the form title：body, so the part after the last full-width colon is the text of
  // the message.
  document.ariaNotify = (words) => void said.push(words.split('：').at(-1)!);
  onTestFinished(() => void (document.ariaNotify = ariaNotify));
  const old = sampleMessage('old', { content: '早安' });
  const { rerender } = await renderHook(
    (shown?: { messages: Message[]; conversationId?: string }) =>
      useSpokenMessages({
        loading: false,
        conversationId: 'a',
        currentUserId: 'me',
        agents: [],
        messages: [],
        ...shown,
      }),
    { initialProps: { messages: [old] } as { messages: Message[]; conversationId?: string } },
  );
  const reply = (extra: Partial<Message>) => sampleMessage('reply', { ...SENT_BY_AI, ...extra });
  const heard = async (...messages: Message[]) => {
    await rerender({ messages: [old, ...messages] });
    return said.splice(0);
  };
  expect(await heard()).toEqual([]);
  expect(await heard(sampleMessage('own', { sender_id: 'me', content: '在嗎' }))).toEqual([]);
  expect(await heard(sampleMessage('new', { content: '在' }))).toEqual(['在']);
  // With replyParts the reply counts as unfinished, so 好 stays silent until the finished 好的 comes.
  expect(await heard(reply({ content: '好', replyParts: [{ type: 'text', text: '好' }] }))).toEqual([]);
  expect(await heard(reply({ content: '好的' }))).toEqual(['好的']);

  await rerender({ messages: [sampleMessage('other', { content: '別的對話' })], conversationId: 'b' });
  expect(said).toEqual([]);

  // The realId makes the reply news although its conversation was not shown before. When the
  // conversation then gets its id, the same realId and words are not spoken twice.
  const first = reply({ content: '回覆失敗，請再試一次。', realId: 'row' });
  await rerender({ messages: [first], conversationId: undefined });
  await rerender({ messages: [first], conversationId: 'new' });
  expect(said).toEqual(['回覆失敗，請再試一次。']);
});
