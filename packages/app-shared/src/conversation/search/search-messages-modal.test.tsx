/*
 * Tests the message search window in a real browser. The search function given to it never answers
 * by itself: each test releases the answers by hand, and can therefore let them arrive late or out
 * of order.
 */
import type { Message } from '@velmora/core/conversation/message';
import { drawChatPart } from '@velmora/test-kit/conversation/draw-chat-part';
import { sampleMessage } from '@velmora/test-kit/conversation/sample-messages';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { SearchMessagesModal } from './search-messages-modal';

async function drawSearch() {
  // Keeps the resolver of each search under its words. A second search for the same words would
  // replace the first resolver.
  const waiting = new Map<string, (hits: Message[]) => void>();
  // Picks and closing go into one list, so a test can check their order as well.
  const heard: string[] = [];
  await drawChatPart(
    <SearchMessagesModal
      conversationId="c1"
      senderContext={{ isDraftAIConversation: false, agents: [] }}
      search={(words) => new Promise((answer) => waiting.set(words, answer))}
      onSelect={({ id }) => heard.push(id)}
      onClose={() => heard.push('close')}
    />,
  );
  const box = page.getByPlaceholder('搜尋此對話的訊息...');
  return {
    box,
    heard,
    /** Types the text, and returns the function that answers the search. */
    async search(words: string) {
      await box.fill(words);
      // The window need not search at the moment of typing, so this waits until the search
      // function has been called with these words.
      await expect.poll(() => waiting.has(words)).toBe(true);
      return async (...contents: string[]) => {
        waiting.get(words)!(contents.map((content) => sampleMessage(content, { content })));
        // Resolving the promise does not draw anything yet. Waiting for a frame matters most for
        // checks that something is absent, which would otherwise pass too early.
        await new Promise(requestAnimationFrame);
      };
    },
  };
}

it('starts with the focus in the input, marks the search words in each result, and closes after a pick', async () => {
  const { box, heard, search } = await drawSearch();
  await expect.element(box).toHaveFocus();
  await expect.element(page.getByText('輸入關鍵字搜尋訊息')).toBeVisible();
  const answer = await search('報價');
  await answer('<b>報價</b>單');
  await expect.element(page.getByRole('mark')).toHaveTextContent(/^報價$/);
  await expectAccessible();
  await page.getByRole('button', { name: '陳柏宇' }).filter({ hasText: '<b>報價</b>單' }).click();
  expect(heard).toEqual(['<b>報價</b>單', 'close']);
});

it('shows a table as its words', async () => {
  const { search } = await drawSearch();
  const answer = await search('層架');
  await answer('| 品名 | 金額 |\n| --- | --- |\n| 層架 | 1,200 |');
  await expect
    .element(page.getByRole('button', { name: '陳柏宇' }))
    .toHaveTextContent(/品名 金額\s層架 1,200$/);
});

it('shows only the results of the newest search', async () => {
  const { box, search } = await drawSearch();
  await box.fill('a');
  // Before any answer has come, the window must not claim that nothing was found.
  expect(page.getByText('找不到符合的訊息').query()).toBeNull();
  // The three searches are all left open, and `abc` is the newest.
  const [first, second, third] = [await search('a'), await search('ab'), await search('abc')];
  await first('舊');
  // The answer to `a` is outdated, so the window must still be waiting.
  expect(document.querySelector('[aria-busy=true]')).not.toBeNull();
  await third();
  await expect.element(page.getByText('找不到符合的訊息')).toBeVisible();
  // The answer to `ab` comes after the newest one and must not replace its empty result.
  await second('舊');
  await new Promise(requestAnimationFrame);
  expect(page.getByText('舊').query()).toBeNull();

  // Here the text changes while a search is open. The empty answer to `abcd` says nothing about
  // `abcde`, so the words for no results must not appear.
  const fourth = await search('abcd');
  await box.fill('abcde');
  await fourth();
  expect(page.getByText('找不到符合的訊息').query()).toBeNull();
});
