/*
 * Renders the approval hooks against a chat store and a clock that the tests move by hand. The
 * tests cover when a card is busy, which store changes draw it again, and how a far expiry is
 * reached. Each one changes the store or the clock inside `act`, so that React has applied the
 * change before the result is read.
 */
import { aiConversation, aiReply } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { AiChatContext, type AiChatStores } from '../ai-chat-context';
import { useAiToolApproval } from './use-ai-tool-approval';
import { useToolApprovalExpired } from './use-tool-approval-expired';

test('an approval card follows the state of its own question, and is not drawn again for every word of a streaming reply', async () => {
  const { chat, parts, state } = createHandAiChat();
  // Task mode is why `canDecide` is true although the hook gets false below, and why
  // `aiProcessing` does not make the card busy.
  state().setActiveConversation(aiConversation('A', { mode: 'task' }));
  state().setAiProcessing(true);
  const stores = { chat, parts } as AiChatStores;
  let draws = 0;
  const { result, act } = await renderHook(
    () => {
      draws++;
      return useAiToolApproval(aiReply('paused'), false);
    },
    { wrapper: ({ children }) => <AiChatContext value={stores}>{children}</AiChatContext> },
  );
  expect(result.current).toMatchObject({ canDecide: true, busy: false, decision: null });

  const drawsBefore = draws;
  await act(() => {
    state().pushOverlay(aiReply('streaming'));
    // Stored under another row's id, so the value that this card selects for "paused" stays the
    // same.
    state().rememberToolApproval('other', { decision: 'reject', refusal: null });
  });
  expect(draws).toBe(drawsBefore);

  // `decide` returns nothing to wait for. The decision shows at once because it is remembered
  // before the request, which stays unanswered here.
  await act(() => result.current.decide({ decision: 'approve' }));
  expect(result.current).toMatchObject({ busy: true, decision: 'approve' });
});

test('a question can be answered while rows that sync late still say that the AI answers', async () => {
  const { chat, parts, state } = createHandAiChat();
  state().setActiveConversation(aiConversation('A'));
  state().setAiProcessing(true);
  const stores = { chat, parts } as AiChatStores;
  const { result, act } = await renderHook(() => useAiToolApproval(aiReply('paused'), true), {
    wrapper: ({ children }) => <AiChatContext value={stores}>{children}</AiChatContext>,
  });
  expect(result.current.busy).toBe(true);
  // The test never resets `aiProcessing`. The paused reply on screen is enough for
  // `isAnsweringOnScreen` to end the busy state.
  await act(() => state().pushOverlay(aiReply('paused', { conversation_id: 'A' })));
  expect(result.current.busy).toBe(false);
});

test('a question expires by itself, even if that takes longer than the longest possible timer', async () => {
  const timers = createHandTimers(0);
  // The first timer is cut to 2147483647 ms. When it fires, 1001 ms are left, and a second timer
  // covers them.
  const expiresAtMs = 2 ** 31 + 1000;
  const { result, act } = await renderHook(() => useToolApprovalExpired(expiresAtMs, timers));

  await act(() => timers.pass(expiresAtMs - 1));
  expect(result.current).toBe(false);
  // The expiry moment itself counts as expired, so one more millisecond is enough.
  await act(() => timers.pass(1));
  expect(result.current).toBe(true);
});
