import { useEffect, useState } from 'react';

import type { BrowserTab } from '@velmora/core/platform/browser-tabs-state';
import type { BuiltInBrowser } from '@velmora/core/platform/built-in-browser';

/** The tabs of a conversation's Browser Window. Null until they have been read. */
export function useConversationTabs(
  builtInBrowser: BuiltInBrowser | null,
  conversationId: string | null,
): readonly BrowserTab[] | null {
  const [heard, setHeard] = useState<{ conversationId: string; tabs: readonly BrowserTab[] } | null>(null);

  useEffect(() => {
    if (!builtInBrowser || conversationId === null) return undefined;

    const unwatch = builtInBrowser.watch(conversationId, ({ tabs }) => setHeard({ conversationId, tabs }));
    return () => {
      unwatch();
      setHeard(null);
    };
  }, [builtInBrowser, conversationId]);

  return heard?.conversationId === conversationId ? heard.tabs : null;
}
