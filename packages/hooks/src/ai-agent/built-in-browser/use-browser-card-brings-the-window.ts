import { siteTimers } from '@velmora/core/time/site-time';
import { useEffect } from 'react';

import { useOptionalBuiltInBrowser, useOptionalThisComputer } from '../../platform/platform-context';
import { tellBrowser } from './tell-browser';
import { useBrowserComputerChoice } from './use-browser-computer-choice';
import { useConversationTabs } from './use-conversation-tabs';
import { usePendingBrowserCard } from './use-pending-browser-card';

/**
 * The ids of the questions for which the window was already brought to the front. Kept across visits, so that it
 * happens once for each.
 */
const BROUGHT_FOR_A_QUESTION = new Set<string>();

/** Brings the conversation's Browser Window to the front once for each unanswered question about the browser. */
export function useBrowserCardBringsTheWindow(conversationId: string | null): void {
  const builtInBrowser = useOptionalBuiltInBrowser();
  const tabs = useConversationTabs(builtInBrowser, conversationId);
  const card = usePendingBrowserCard();
  const isHere = useBrowserComputerChoice(useOptionalThisComputer()).place === 'here';

  useEffect(() => {
    if (!builtInBrowser || !isHere || !tabs || card?.message.conversation_id !== conversationId) return;

    const { message, expiresAtMs, tabId } = card;
    if (BROUGHT_FOR_A_QUESTION.has(message.id) || (expiresAtMs !== null && expiresAtMs <= siteTimers.now()))
      return;
    BROUGHT_FOR_A_QUESTION.add(message.id);

    // Without tabs there is no window yet, and `focus` would open an empty one.
    if (tabs.length === 0) return;
    const tabNamed = tabs.find(({ id }) => id === tabId);
    tellBrowser(builtInBrowser.focus(message.conversation_id, tabNamed?.id));
  }, [builtInBrowser, isHere, tabs, card, conversationId]);
}
