/*
 * Ties a chat session to a React component: the session is created once, begun before the first
 * paint, and started when a reader is there. A new reader disposes the running session and starts
 * the same one again. The returned entry is null until a start has resolved, and it keeps its last
 * value during a restart.
 */
import type { AiChatAppName } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { useEffect, useLayoutEffect, useState } from 'react';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiChatEntry, AiChatOpening } from '../entry/ai-chat-entry';
import type { AiChatStore } from '../store/ai-chat-state';
import { type AiChatSession, createAiChatSession } from './ai-chat-session';
import type { AiChatSessionWatches } from './ai-chat-session-watches';

/**
 * Runs one session while the caller is mounted. Only changes of `reader` have an effect. The other values are read
 * once, at the mount.
 */
export function useAiChatSession(
  parts: AiChatParts,
  chat: AiChatStore,
  reader: LocalChatReader | null,
  conversationId: string | null,
  opening?: AiChatOpening,
  watches?: AiChatSessionWatches,
  app?: AiChatAppName,
): { session: AiChatSession; entry: AiChatEntry } {
  const [visit] = useState(() => ({
    session: createAiChatSession(parts, chat, watches, app),
    conversationId,
    opening,
  }));
  const [entry, setEntry] = useState<AiChatEntry>(null);

  // Layout effects run before the effects below, so `begin` has chosen the entry by the time
  // `start` looks for it.
  useLayoutEffect(() => {
    visit.session.begin(visit.conversationId, visit.opening);
  }, [visit]);

  useEffect(() => {
    if (!reader) return undefined;
    let isOver = false;
    const run = async () => {
      const outcome = await visit.session.start(reader, visit.conversationId, visit.opening);
      // A start whose reader was replaced, or whose component is gone, may still resolve; its
      // outcome is dropped.
      if (!isOver) setEntry(outcome);
    };
    void run();
    return () => {
      isOver = true;
      visit.session.dispose();
    };
  }, [visit, reader]);

  return { session: visit.session, entry };
}
