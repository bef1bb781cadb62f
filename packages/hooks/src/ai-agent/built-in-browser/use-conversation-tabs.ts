/*
 * Subscribes to the tabs of one conversation's window, and drops the subscription and its last
 * report when the browser or the conversation changes.
 */
import { useEffect, useState } from 'react';

import type { BrowserTab } from '@velmora/core/platform/browser-tabs-state';
import type { BuiltInBrowser } from '@velmora/core/platform/built-in-browser';

/** The tabs of a conversation's Browser Window. Null until they have been read. */
export function useConversationTabs(
  builtInBrowser: BuiltInBrowser | null,
  conversationId: string | null,
): readonly BrowserTab[] | null {
  const [latest, setLatest] = useState<{ conversationId: string; tabs: readonly BrowserTab[] } | null>(null);

  useEffect(() => {
    if (!builtInBrowser || conversationId === null) return undefined;

    const unwatch = builtInBrowser.watch(conversationId, ({ tabs }) => setLatest({ conversationId, tabs }));
    return () => {
      unwatch();
      setLatest(null);
    };
  }, [builtInBrowser, conversationId]);

  // In the first render after a switch, `latest` still holds the previous conversation's tabs,
  // because effects run later. Comparing the ids returns null then, not the wrong tabs.
  return latest?.conversationId === conversationId ? latest.tabs : null;
}
