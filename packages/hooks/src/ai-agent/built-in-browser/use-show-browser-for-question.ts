import type { BuiltInBrowser } from '@velmora/core/platform/built-in-browser';
import { siteTimers } from '@velmora/core/time/site-time';
import { useEffect } from 'react';

import { tellBrowser } from './tell-browser';
import { useConversationTabs } from './use-conversation-tabs';
import { usePendingBrowserCard } from './use-pending-browser-card';

/**
 * The ids of the questions that need not bring the window to the front any more: it was done, or there was no window
 * when they came. Kept across visits.
 */
const HANDLED_QUESTIONS = new Set<string>();

/** Brings the conversation's Browser Window to the front once for each unanswered question about the browser. */
export function useShowBrowserForQuestion(builtInBrowser: BuiltInBrowser, conversationId: string): void {
  const tabs = useConversationTabs(builtInBrowser, conversationId);
  const card = usePendingBrowserCard();

  useEffect(() => {
    if (!tabs || card?.message.conversation_id !== conversationId) return;

    const { message, expiresAtMs, tabId } = card;
    if (HANDLED_QUESTIONS.has(message.id) || (expiresAtMs !== null && expiresAtMs <= siteTimers.now()))
      return;
    HANDLED_QUESTIONS.add(message.id);

    // Without tabs there is no window yet, and `focus` would open an empty one.
    if (tabs.length === 0) return;
    const tabNamed = tabs.find(({ id }) => id === tabId);
    tellBrowser(builtInBrowser.focus(message.conversation_id, tabNamed?.id));
  }, [builtInBrowser, tabs, card, conversationId]);
}
