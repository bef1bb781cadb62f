/*
 * Checks when a message is posted, and that it is not posted twice, both for a conversation and
 * for a reply in a thread. Each test starts a send without awaiting it and then plays the site by
 * hand: it takes the latest request, answers or fails it, and moves a hand-driven clock. The order
 * of these steps matters, because the request with the text goes out only after an earlier one has
 * been answered.
 */
import type { SendOutcome } from '@velmora/core/conversation/send-box/chat-send';
import { HttpError } from '@velmora/core/http/http-client';
import { messageWith } from '@velmora/test-kit/chat-records';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { handHttp } from '@velmora/test-kit/hand-http';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { createThreadStore } from '../thread/thread-store';
import { createConversationChatStore } from './conversation-chat-store';

/**
 * The callback of a real timer runs after the pending promise callbacks, so the store has reacted
 * before the test goes on.
 */
const nextTurn = () => new Promise((resolve) => setTimeout(resolve));

function openChat(place = 'a conversation') {
  const { http, requests } = handHttp();
  const line = createHandConnectivity();
  const timers = createHandTimers();
  const parts = {
    http: { ...http, connection: line, timers },
    currentUser: { id: 'lin', name: '林怡君', avatarUrl: null },
    connectivity: line,
    newMessageId: () => crypto.randomUUID(),
    filePreviews: { revoke() {} },
    visibility: { isVisible: () => true },
    showMessageAlert() {},
  };
  const chat = createConversationChatStore(parts);
  const thread = createThreadStore(parts, chat);
  thread.getState().showThread(messageWith({ id: 'first', conversation_id: 'c1' }));
  return {
    line,
    chat,
    pass: timers.pass,
    say: (content: string): Promise<SendOutcome> =>
      place === 'a thread'
        ? thread.getState().sendReply({ content })
        : chat.getState().sendMessage({ conversationId: 'c1', content }),
    /** The messages that were sent, among all requests. */
    posted: () => requests.calls.flatMap(({ args }) => args[1]?.formData?.get('content') ?? []),
    async next() {
      await nextTurn();
      // This is the latest request, even if a test has already taken it. So one has to be failed
      // or answered, and the clock moved where a retry waits for it, before the next is taken.
      return requests.at(-1);
    },
  };
}

const busy = (message?: string) => new HttpError(503, 'Service Unavailable', message ? { message } : null);

// Without `void` the hook would return the spy, which is a function, and Vitest would call it as a
// cleanup after each test.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}));

describe.each(['a conversation', 'a thread'])('a message in %s', (place) => {
  test('waits out a gap of the connection and a site that is away, and is then sent once', async () => {
    const { say, posted, next, pass } = openChat(place);
    const sent = say('早安');
    void (await next()).fail();
    await nextTurn();
    await pass(100);
    void (await next()).fail(busy());
    await nextTurn();
    await pass(100);
    const read = await next();
    // Two requests have failed and the third is still open, yet none of them carried the text.
    expect(posted()).toEqual([]);
    void read.answer({});
    void (await next()).answer({ data: messageWith() });
    expect(await sent).toMatchObject({ ok: true });
    expect(posted()).toEqual(['早安']);
  });

  test.each(['the page says that it is offline', 'half a minute has passed'])(
    'is certainly not sent once %s',
    async (end) => {
      const { say, posted, next, pass, line } = openChat(place);
      const sent = say('早安');
      const silent = await next();
      if (end.includes('offline')) line.set(false);
      else await pass(30_000);
      // The request fails only after the end was reached. This late failure must not lead to a
      // post.
      void silent.fail();
      const outcome = await sent;
      expect(outcome).toMatchObject({ ok: false });
      expect(outcome).not.toHaveProperty('clientId');
      expect(posted()).toEqual([]);
    },
  );
});

test.each([undefined, '伺服器維護中'])(
  'a message that itself gets a 503 is not sent again by itself (%s)',
  async (words) => {
    const { chat, say, posted, next, pass } = openChat();
    const sent = say('早安');
    void (await next()).answer({});
    void (await next()).fail(busy(words));
    await nextTurn();
    // A repeat that waits for a timer would go out within this minute and add a second entry to
    // `posted()`.
    await pass(60_000);
    expect(await sent).toMatchObject({ ok: false });
    expect([posted(), chat.getState().overlay, chat.getState().sending]).toEqual([['早安'], [], false]);
  },
);
