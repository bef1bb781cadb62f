import type { BrowserTabsState } from '@velmora/core/platform/browser-tabs-state';
import type { BuiltInBrowser, WatchedBrowserTabs } from '@velmora/core/platform/built-in-browser';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

type Bridge = VelmoraDesktop['builtInBrowser'];

/** The Built-in Browser in the form that screens use. */
export function desktopBuiltInBrowser(bridge: Bridge): BuiltInBrowser {
  return {
    focus: (conversationId, tabId) => bridge.focus({ conversationId, ...(tabId !== undefined && { tabId }) }),
    openWebsite: (conversationId, url) => bridge.openSite({ conversationId, url }),
    available: () => bridge.available(),
    takeoverWaits: (place) => bridge.takeoverWaits(place),
    takeoverEnds: (conversationId) => bridge.takeoverEnds(conversationId),
    workGoesOn: (conversationId) => bridge.workGoesOn(conversationId),
    workEnds: (conversationId) => bridge.workEnds(conversationId),
    clearProfile: () => bridge.clearProfile(),
    watch: (conversationId, listener) => watchTabs(bridge, conversationId, listener),
  };
}

function watchTabs(
  bridge: Bridge,
  watchedId: string,
  listener: (state: WatchedBrowserTabs) => void,
): () => void {
  let last: WatchedBrowserTabs | null = null;
  /** A page that the agent opened before the first state arrived. */
  let openedEarly: string | undefined;
  let isStopped = false;

  function take({ conversationId, ...state }: BrowserTabsState): void {
    if (conversationId !== watchedId) return;
    const agentOpenedTabId = openedEarly;
    openedEarly = undefined;
    last = state;
    listener(agentOpenedTabId === undefined ? state : { ...state, agentOpenedTabId });
  }

  const stopStates = bridge.onState(take);
  const stopOpenings = bridge.onAgentOpened(({ conversationId, tabId }) => {
    if (conversationId !== watchedId) return;
    if (last) listener({ ...last, agentOpenedTabId: tabId });
    else openedEarly = tabId;
  });
  bridge.state(watchedId).then(
    (state) => {
      // A change is newer than this response, even if it arrived earlier.
      if (!last && !isStopped) take(state);
    },
    (error: unknown) => console.warn('[BuiltInBrowser] the tabs were not read', error),
  );

  return () => {
    isStopped = true;
    stopStates();
    stopOpenings();
  };
}
