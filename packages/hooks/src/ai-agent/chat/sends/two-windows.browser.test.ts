import type { SentAsset } from '@velmora/core/conversation/message-attachments';
import { earlyIds } from '@velmora/core/http/early-ids';
import { createWebLocks } from '@velmora/core/web/web-locks';
import { aiConversation, aiReply } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat, HAND_AGENTS } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { expect, onTestFinished, test, vi } from 'vitest';
import { sendInTurn } from './send-in-turn';

type Opened = ReturnType<typeof openWindow>;

function openWindow(conversationId = 'A') {
  const { chat, environment, site, state, timers } = createHandAiChat();
  const locks = createWebLocks();
  const isHeld = vi.spyOn(locks, 'isHeld');
  Object.assign(environment.http, { locks });
  state().seedPicks(HAND_AGENTS);
  state().setActiveConversation(aiConversation(conversationId));
  const waitInList = vi.fn((turn: Promise<unknown>) => turn.then(() => true));
  const openDatabase = async () => state().localChatStore()!;
  return {
    site,
    waitInList,
    isAsking: () => state().streamOpen,
    /** Lets the window look whether the AI still answers, until `isDone`. */
    looksUntil: (isDone: () => boolean) => expect.poll(() => timers.pass(1000).then(isDone)).toBe(true),
    looks: () => isHeld.mock.calls.length,
    pass: timers.pass,
    ask: (content: string, assets?: SentAsset[]) =>
      void sendInTurn({ environment, chat }, { content, assets, messages: [] }, { openDatabase, waitInList }),
    async answer() {
      const stream = (await site.next()).stream();
      await stream.send('complete', aiReply('reply'));
      stream.end();
    },
  };
}

test('a question waits also for one whose picture is still being uploaded in another window', async () => {
  const first = openWindow();
  const second = openWindow();
  const id = earlyIds.take();
  let upload = (_id: string) => {};
  void earlyIds.create(id, () => new Promise((resolve) => (upload = resolve)));
  first.ask('問題一', [{ id, name: 'a.png', url: '/a.png', isImage: true, mimeType: 'image/png', size: 1 }]);
  await expect.poll(() => first.isAsking()).toBe(true);

  second.ask('問題二');
  await expect.poll(() => second.waitInList.mock.calls.length).toBe(1);
  upload('asset');
  await first.answer();
  await second.looksUntil(() => second.site.requests.length === 1);
  await second.answer();
});

test('a question does not cut the answers to those of another window that have not synced yet', async () => {
  const first = openWindow();
  const second = openWindow();
  first.ask('問題一');
  await expect.poll(() => createWebLocks().isHeld('velmora-ai-reply A')).toBe(true);
  first.ask('問題二');
  second.ask('問題三');
  await expect.poll(() => second.waitInList.mock.calls.length).toBe(1);

  await first.answer();
  await expect.poll(() => first.site.requests.length).toBe(2);
  const before = second.looks();
  await second.looksUntil(() => second.looks() > before + 3);
  expect(second.site.requests).toEqual([]);

  await first.answer();
  await second.looksUntil(() => second.site.requests.length === 1);

  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => logged.mockRestore());
  // The last stream hangs, and its window would hold the others up for ever.
  first.ask('問題四');
  const later = first.looks() + 3;
  await first.looksUntil(() => first.looks() > later);
  expect(first.site.requests.length).toBe(2);
  (await second.site.next()).stream();
  await expect.poll(() => second.pass(5 * 60_000).then(second.isAsking)).toBe(false);
  await first.looksUntil(() => first.site.requests.length === 3);
});

test.each([
  ['at the same time', false],
  ['during the answer to a third window', true],
])(
  'of two questions that are sent in two windows %s, one waits for the answer to the other',
  async (when, isAsked) => {
    const [third, ...windows] = [1, 2, 3].map(() => openWindow(when)) as [Opened, Opened, Opened];
    if (isAsked) {
      third.ask('問題');
      await expect.poll(() => third.site.requests.length).toBe(1);
    }
    for (const window of windows) window.ask('問題');
    if (isAsked) {
      await expect.poll(() => windows.map(({ waitInList }) => waitInList.mock.calls.length)).toEqual([1, 1]);
      await third.answer();
    }
    const lookUntil = (isDone: () => boolean) =>
      expect.poll(() => Promise.all(windows.map(({ pass }) => pass(1000))).then(isDone)).toBe(true);
    const sent = () => windows.flatMap(({ site }) => site.requests);
    await lookUntil(() => sent().length === 1);
    const waiting = windows.find(({ site }) => site.requests.length === 0)!;
    const before = waiting.looks();
    await lookUntil(() => waiting.looks() > before + 3);
    expect(sent()).toHaveLength(1);

    await windows.find((window) => window !== waiting)!.answer();
    await lookUntil(() => waiting.site.requests.length === 1);
  },
);
