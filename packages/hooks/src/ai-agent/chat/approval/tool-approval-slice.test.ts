/*
 * Tests how an answer to a task's question ends when the site refuses it. After a repeated request
 * the refusal is ambiguous, since the first answer may have arrived, so the slice waits for the
 * question's row before it shows anything. After a single request the refusal is shown at once.
 * The site, the sync and the clock are all driven by hand.
 */
import { aiConversation, aiReply } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { nextTurn } from '@velmora/test-kit/ai-agent/hand-site';
import { expect, test, vi } from 'vitest';
import { ANSWER_NOT_SENT_WORDS } from './tool-approval-slice';

const REFUSED = '這個問題已經回答過了。';

/** Approves a question. The site restarts after it has saved the answer, and refuses the repeated one. */
async function approveTwice(beforeRefusal = (_chat: ReturnType<typeof createHandAiChat>) => {}) {
  const chat = createHandAiChat();
  const { state, site, sync } = chat;
  state().setActiveConversation(aiConversation('A', { mode: 'task' }));
  await sync('paused', { tool_approval: { status: 'pending' } });
  const decided = state().decideTaskToolApproval('A', aiReply('paused'), { decision: 'approve' });
  (await site.next()).answer({}, 503);
  // The 503 leads to a second request, and the refusal below must answer that one.
  await vi.waitUntil(() => site.requests.length === 2);
  // Runs while the repeated request is still open, so a test can change what the slice finds when
  // it reads the row after the refusal.
  beforeRefusal(chat);
  (await site.next()).answer({ message: REFUSED }, 422);
  await nextTurn();
  // `decided` is still pending here. Inside an object it is handed over as a promise, whereas
  // returning it directly would make the caller wait for it.
  return { ...chat, decided, shown: () => state().toolApprovalMemory['paused'] };
}

test.each([
  ['syncs late', { decision: 'approve', refusal: null }],
  ['still waits', { decision: null, refusal: REFUSED }],
])(
  "after a lost response, the site's refusal of the repeated answer is not shown unless its question goes on waiting: it %s",
  async (then, expected) => {
    const { sync, timers, decided, shown } = await approveTwice();
    // During the wait the decision stays in place, so the refusal is not visible yet and no other
    // answer can be sent.
    expect(shown()).toEqual({ decision: 'approve', refusal: null });

    // Either the row stops being pending, which ends the wait with the decision kept, or 60
    // seconds pass, well beyond the 15 seconds that the slice waits.
    if (then === 'syncs late') await sync('paused', { tool_approval: { status: 'approved' } });
    else await timers.pass(60_000);
    await decided;
    expect(shown()).toEqual(expected);
  },
);

test('a question can be answered again if its row cannot be read after a lost response', async () => {
  const { decided, shown } = await approveTwice(({ state }) => {
    // The failed read ends the wait as a timeout would, so the refusal appears without any time
    // passing on the clock.
    state().localChatStore()!.powerSync()!.getAll = () => Promise.reject(new Error('disk I/O error'));
  });
  await decided;
  expect(shown()).toEqual({ decision: null, refusal: REFUSED });
});

// These statuses end the sending after one request, so there is no wait for the row. The empty
// body brings no words of its own, hence the general ones.
test.each([403, 404, 409])(
  'an answer that the site refuses with %s is shown as refused at once',
  async (status) => {
    const { state, site, sync } = createHandAiChat();
    state().setActiveConversation(aiConversation('A', { mode: 'task' }));
    await sync('paused', { tool_approval: { status: 'pending' } });
    const decided = state().decideTaskToolApproval('A', aiReply('paused'), { decision: 'approve' });
    (await site.next()).answer({}, status);
    await decided;
    expect(state().toolApprovalMemory['paused']).toEqual({ decision: null, refusal: ANSWER_NOT_SENT_WORDS });
  },
);
