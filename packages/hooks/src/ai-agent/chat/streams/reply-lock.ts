import type { HttpClient } from '@velmora/core/http/http-client';
import { LONGEST_ANSWER_MS } from '@velmora/sync/ai-agent/ai-turn';

/**
 * Held by the window that has asked until the reply has ended. The other windows of the computer learn of a question only seconds
 * later through the sync, and would cut the reply.
 */
export function replyLockOf({ locks }: Pick<HttpClient, 'locks'>, conversationId: string) {
  const name = `velmora-ai-reply ${conversationId}`;
  return {
    hold: (ended: Promise<void>) => void locks?.run(name, () => ended, LONGEST_ANSWER_MS),
    isHeld: async () => (await locks?.isHeld(name)) ?? false,
    untilFree: async () => locks?.run(name, async () => {}, LONGEST_ANSWER_MS),
  };
}
