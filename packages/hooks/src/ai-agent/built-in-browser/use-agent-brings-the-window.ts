import { useEffect } from 'react';

import { useOptionalBuiltInBrowser } from '../../platform/platform-context';
import { tellBrowser } from './tell-browser';

/** Brings the Browser Window to the front when the agent opens a page in it while no other is open. */
export function useAgentBringsTheWindow(conversationId: string | null): void {
  const builtInBrowser = useOptionalBuiltInBrowser();

  useEffect(() => {
    if (!builtInBrowser || conversationId === null) return undefined;
    let lastShownTabId: string | undefined;

    return builtInBrowser.watch(conversationId, ({ tabs, agentOpenedTabId }) => {
      if (agentOpenedTabId === undefined || agentOpenedTabId === lastShownTabId) return;
      if (tabs.some(({ id }) => id !== agentOpenedTabId)) return;

      lastShownTabId = agentOpenedTabId;
      tellBrowser(builtInBrowser.focus(conversationId, agentOpenedTabId));
    });
  }, [builtInBrowser, conversationId]);
}
