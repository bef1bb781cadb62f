/*
 * Checks how windows that have the same conversation open take turns when they ask the AI. Each
 * window is a separate chat with its own site, joined to the others only through web locks, so a
 * refusal in one shows that it noticed the other. A test holds a turn open by delaying the answer,
 * and ends it by completing the stream.
 */
import { createWebLocks } from '@velmora/core/web/web-locks';
import { aiConversation, aiPrompt, aiReply } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat, HAND_AGENTS } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { expect, test } from 'vitest';
import type { AiSend } from './send-from-send-box';
import { sendIfFirst } from './send-if-first';

function openWindow(mode?: 'task') {
  const { chat, parts, site, state } = createHandAiChat();
  Object.assign(parts.http, { locks: createWebLocks() });
  state().seedPicks(HAND_AGENTS);
  state().setActiveConversation(aiConversation('A', { mode }));
  // Waits for a request that has not been answered yet. After one answer `answered` is 1, so the
  // second request is what ends the wait.
  const isAsking = () => expect.poll(() => site.requests.length > answered).toBe(true);
  let answered = 0;
  return {
    site,
    state,
    isAsking,
    ask: (more: Partial<AiSend> = {}) =>
      sendIfFirst({ parts, chat }, { content: '問題', messages: [], ...more }),
    async answer() {
      await isAsking();
      answered++;
      const stream = (await site.next()).stream();
      await stream.send('complete', aiReply('reply'));
      stream.end();
    },
  };
}

const TOO_EARLY = { ok: false, isTooEarly: true };

test('a question does not interrupt the answer to a question of another window', async () => {
  const [first, second] = [openWindow(), openWindow()];
  const asked = first.ask();
  expect(first.state().sending).toBe(true);
  await first.isAsking();

  expect(await second.ask()).toMatchObject(TOO_EARLY);
  // A refused question leaves no trace: no request, no sending state and no message in the
  // overlay.
  expect([second.site.requests, second.state().sending, second.state().overlay]).toEqual([[], false, []]);
  await first.answer();
  await asked;

  const next = second.ask();
  await second.answer();
  expect(await next).toEqual({ ok: true });
});

test('a question does not interrupt the first answer in a conversation that another window has just started', async () => {
  const [first, second] = [openWindow(), openWindow()];
  first.state().startDraft();
  const asked = first.ask();
  await first.isAsking();
  const stream = (await first.site.next()).stream();
  // The draft gets its id from this event. Only from here on can the second window, which has A
  // open, collide with it.
  await stream.send('conversation', aiConversation('A'));

  expect(await second.ask()).toMatchObject(TOO_EARLY);
  await stream.send('complete', aiReply('reply'));
  stream.end();
  await asked;
  const next = second.ask();
  await second.answer();
  expect(await next).toEqual({ ok: true });
});

test('if two windows send a question at the same time, one is sent and the other is refused as too early', async () => {
  const windows = [openWindow(), openWindow()];
  const asked = windows.map(({ ask }) => ask());
  // The refused question settles first, because the accepted one waits for an answer that the test
  // has not given yet.
  expect(await Promise.race(asked)).toMatchObject(TOO_EARLY);
  const sending = windows.filter(({ state }) => state().sending);
  expect(sending).toHaveLength(1);
  await sending[0]!.answer();
  expect(await Promise.all(asked)).toContainEqual({ ok: true });
});

test('a task takes messages at any time, and an edit replaces the turn that is being answered', async () => {
  const asking = openWindow();
  const asked = asking.ask();
  await asking.isAsking();

  const task = openWindow('task');
  // Not awaited, because this test never answers it. Reaching the site while the first window is
  // still waiting is the proof that it was not refused.
  void task.ask();
  await task.isAsking();
  expect((await task.site.next()).line).toBe('POST ~/A/messages');
  const editing = openWindow();
  void editing.ask({ replacesMessageId: 'p', messages: [aiPrompt('p'), aiReply('r')] });
  await editing.isAsking();
  expect((await editing.site.next()).line).toBe('POST ~/A/messages/p/ask-again');
  await asking.answer();
  await asked;
});
