import { aiConversation, aiReply } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { nextTurn } from '@velmora/test-kit/ai-agent/hand-site';
import { expect, test, vi } from 'vitest';

const REFUSED = '這個問題已經回答過了。';

test.each([
  ['syncs late', { decision: 'approve', refusal: null }],
  ['still waits', { decision: null, refusal: REFUSED }],
])(
  "after a lost response, the site's refusal of the repeated answer is not shown unless its question goes on waiting: it %s",
  async (then, shown) => {
    const { state, site, sync, timers } = createHandAiChat();
    state().setActiveConversation(aiConversation('A', { mode: 'task' }));
    const pending = { tool_approval: { status: 'pending' } };
    await sync('paused', pending);
    const decided = state().decideTaskToolApproval('A', aiReply('paused'), { decision: 'approve' });
    // The site restarts after it has saved the answer.
    (await site.next()).answer({}, 503);
    await vi.waitUntil(() => site.requests.length === 2);
    (await site.next()).answer({ message: REFUSED }, 422);
    await nextTurn();
    expect(state().toolApprovalMemory['paused']).toEqual({ decision: 'approve', refusal: null });

    if (then === 'syncs late') await sync('paused', { tool_approval: { status: 'approved' } });
    else await timers.pass(60_000);
    await decided;
    expect(state().toolApprovalMemory['paused']).toEqual(shown);
  },
);
