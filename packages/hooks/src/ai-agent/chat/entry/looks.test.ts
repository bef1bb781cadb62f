/*
 * Checks what the chat shows, and which outcome is returned, when the address names a conversation
 * that is open, listed, on the site or nowhere. The first tests call the look directly, and the
 * later ones have `followAwaitedConversationOnline` repeat it or go through the functions that
 * begin and finish the entry. Requests stay open until a test answers them, and timers move by
 * hand, so a test can change the chat between a request and its response.
 */
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { aiConversation } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat, HAND_AGENTS } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { type HeldRequest, nextTurn } from '@velmora/test-kit/ai-agent/hand-site';
import { expect, test } from 'vitest';
import { createAiConversationListStore } from '../list/ai-conversation-list-store';
import { conversationOnScreen, sendBoxOnScreen } from '../store/conversation-slice';
import { beginAiChatEntry, defaultAiChatOpening, finishAiChatEntry } from './ai-chat-entry';
import { READ_AGAIN_AFTER_MS } from './find-ai-conversation';
import { followAddressedConversation } from './follow-addressed-conversation';
import { followAwaitedConversationOnline } from './follow-awaited-conversation';

/** A chat that shows conversation A. Its list contains only B, and there is no local database. */
function chatOnA() {
  const hand = createHandAiChat();
  const { chat, parts, state } = hand;
  // With no reader, `readLocally` returns null, so a conversation outside the list can come only
  // from the site.
  chat.setState({ localChatStore: (): LocalChatReader | null => null });
  state().setActiveConversation(aiConversation('A'));
  const list = createAiConversationListStore(parts);
  list.setState({ conversations: [aiConversation('B')] });
  const ends: string[] = [];
  return {
    ...hand,
    ends,
    shown: () => conversationOnScreen(state()) ?? `waiting for ${state().awaitingConnection}`,
    look: (id: string | null, still?: () => boolean) =>
      followAddressedConversation(parts, chat, list, id, still),
    followAwaited: () =>
      followAwaitedConversationOnline(parts, chat, list, (end, id) => ends.push(`${id} ${end}`)),
  };
}

/**
 * A 404 settles that the conversation does not exist, so the look ends as missing. A failed
 * request settles nothing, so it ends as offline and can be repeated.
 */
const RESPONSES = {
  found: (request: HeldRequest) => request.answer({ data: aiConversation('C') }),
  gone: (request: HeldRequest) => request.answer({}, 404),
  unreachable: (request: HeldRequest) => request.fail(),
};

// A is already active and B is in the list, so neither has to be read. The one request for B saves
// its read mark.
test.each([
  [null, 'draft', '__draft__', []],
  ['A', 'opened', 'A', []],
  ['B', 'opened', 'B', ['POST ~/B/mark-read']],
])(
  'the address of %s is opened without asking the site for the conversation',
  async (id, outcome, onScreen, requests) => {
    const { look, shown, site } = chatOnA();
    expect([await look(id), shown()]).toEqual([outcome, onScreen]);
    await nextTurn();
    expect(site.requests.map(({ line }) => line)).toEqual(requests);
  },
);

test.each([
  ['found', 'opened', 'C'],
  ['gone', 'missing', 'A'],
  ['unreachable', 'offline', 'waiting for C'],
] as const)(
  'looking for a conversation that is %s ends with %s, and never replaces what was opened meanwhile',
  async (response, outcome, onScreen) => {
    // After "draft" the screen differs from what was remembered before the look. After "address" A
    // is still on screen, and `stillAddressed` alone prevents the opening. The outcome is the same
    // for all three moves, because it tells what was found, not whether it was shown.
    for (const move of ['none', 'draft', 'address']) {
      const { look, shown, site, state } = chatOnA();
      const looking = look('C', () => move !== 'address');
      const request = await site.next();
      if (move === 'draft') state().startDraft();
      RESPONSES[response](request);
      expect([await looking, shown()]).toEqual([
        outcome,
        { none: onScreen, draft: '__draft__', address: 'A' }[move],
      ]);
    }
  },
);

test('the awaited conversation is looked for when the connection returns, then at intervals until the site responds', async () => {
  const { look, followAwaited, setOnline, site, timers, shown, ends } = chatOnA();
  followAwaited();
  setOnline(false);
  // This look is called directly, so its "offline" does not appear in `ends`. It leaves the chat
  // waiting for C, which starts the retries.
  expect([await look('C'), site.requests]).toEqual(['offline', []]);

  setOnline(true);
  RESPONSES.unreachable(await site.next());
  await nextTurn();
  await timers.pass(5000);
  RESPONSES.found(await site.next());
  await expect.poll(() => ends).toEqual(['C offline', 'C opened']);
  // Ten more minutes bring no third result, because "opened" ends the retries.
  await timers.pass(600_000);
  expect([shown(), ends.length]).toEqual(['C', 2]);
});

test.each(['the chat waits for another one', 'the visit has ended'])(
  'if the conversation is found when %s, it is not opened and nothing is reported',
  async (since) => {
    const { followAwaited, setOnline, site, state, shown, ends } = chatOnA();
    state().awaitConnection('C');
    // The chat is still online, so this starts no look yet. Losing the connection starts the
    // retries, and its return sends the request.
    const stop = followAwaited();
    setOnline(false);
    setOnline(true);
    const request = await site.next();
    // Either step makes the running attempt outdated in the gate, so its result is not reported.
    // It also makes `wanted` false, so C is not opened.
    if (since === 'the visit has ended') stop();
    else state().awaitConnection('D');
    const before = shown();
    RESPONSES.found(request);
    await nextTurn();
    await nextTurn();
    expect([shown(), ends]).toEqual([before, []]);
  },
);

test('entering the chat starts a draft with the Agent and the model of the quick start, unless the person returns to the open conversation', () => {
  const { chat, state, shown } = chatOnA();
  const begin = (id: string | null, quickStart = {}) =>
    beginAiChatEntry(chat, id, { offeredAgents: HAND_AGENTS, quickStart });
  expect([begin('A'), shown()]).toEqual(['opened', 'A']);
  expect([begin('B'), shown()]).toEqual([null, '__draft__']);

  // An unknown Agent discards the model too: "prose" is not selected until the Agent is one of
  // those offered.
  begin(null, { initAgent: 'unknown', initModel: 'prose' });
  expect(state()).toMatchObject({ selectedAgent: 'default', selectedModel: { auto: true } });
  expect(begin(null, { initAgent: 'writer', initModel: 'prose' })).toBe('draft');
  expect(state()).toMatchObject({ selectedAgent: 'writer', selectedModel: { value: 'prose' } });
});

test('while the conversation in the address is looked for, its own send box is already shown', async () => {
  const { chat, parts, site, state, timers } = createHandAiChat();
  const draftBox = sendBoxOnScreen(state());
  beginAiChatEntry(chat, 'B', defaultAiChatOpening(parts));
  expect(sendBoxOnScreen(state())).toBe('B');

  const missing = finishAiChatEntry(parts, chat, 'B', () => true);
  // With `waitOnce`, the site is asked only after the second read of the device, so the request
  // appears once this time has passed.
  await timers.pass(READ_AGAIN_AFTER_MS);
  RESPONSES.gone(await site.next());
  expect([await missing, sendBoxOnScreen(state()), state().lookedFor]).toEqual(['missing', draftBox, null]);
});
