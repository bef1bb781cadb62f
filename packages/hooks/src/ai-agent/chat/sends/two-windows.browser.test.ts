import { createWebLocks } from '@velmora/core/web/web-locks';
import { aiConversation, aiReply } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat, HAND_AGENTS } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { expect, test, vi } from 'vitest';
import { sendInTurn } from './send-in-turn';

function openWindow() {
  const { chat, environment, site, state, timers } = createHandAiChat();
  Object.assign(environment.http, { locks: createWebLocks() });
  state().seedPicks(HAND_AGENTS);
  state().setActiveConversation(aiConversation('A'));
  const waitInList = vi.fn((turn: Promise<unknown>) => turn.then(() => true));
  const openDatabase = async () => state().localChatStore()!;
  return {
    site,
    timers,
    waitInList,
    ask: (content: string) =>
      void sendInTurn({ environment, chat }, { content, messages: [] }, { openDatabase, waitInList }),
    async answer() {
      const stream = (await site.next()).stream();
      await stream.send('complete', aiReply('reply'));
      stream.end();
    },
  };
}

async function replyLocks() {
  const { held = [], pending = [] } = await navigator.locks.query();
  return [held, pending].map((locks) => locks.filter(({ name }) => name?.includes('ai-reply')).length);
}

test('a question does not cut the answers to those of another window that have not synced yet', async () => {
  const first = openWindow();
  const second = openWindow();
  first.ask('問題一');
  await expect.poll(replyLocks).toEqual([1, 0]);
  first.ask('問題二');
  second.ask('問題三');
  await expect.poll(() => second.waitInList.mock.calls.length).toBe(1);

  await first.answer();
  await expect.poll(() => first.site.requests.length).toBe(2);
  await expect.poll(replyLocks).toEqual([1, 0]);
  const locksLater = () => second.timers.pass(1000).then(replyLocks);
  await expect.poll(locksLater).toEqual([1, 1]);
  expect(second.site.requests).toEqual([]);

  await first.answer();
  await expect.poll(() => second.timers.pass(1000).then(() => second.site.requests.length)).toBe(1);
});
