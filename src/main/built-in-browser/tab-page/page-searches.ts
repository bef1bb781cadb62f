import { unescape } from 'node:querystring';
import { createListeners } from '@velmora/core/async/listeners';
import { systemTimers } from '@velmora/core/time/timers';
import type { CdpConnection } from '../chrome/cdp-connection';
import { createChromeTabSession } from './chrome-tab-session';
import { pause, waitFor, type WaitLimits } from './wait-for';

/** The page's requests that contain a typed text, such as those of a list that searches for it. */
export interface PageSearches {
  /**
   * Waits until the page shows the responses, and returns whether it does. It does not if one of the requests has
   * failed. Must be called once the whole text is typed.
   */
  areOver(): Promise<boolean>;
  end(): void;
}

interface SentRequest {
  readonly requestId: string;
  readonly request: { readonly url: string; readonly postData?: string };
}

interface Response {
  readonly requestId: string;
  readonly response: { readonly status: number };
}

/** Most lists search once nobody has typed for up to half a second. */
const BEGIN_WITHIN_MS = 600;
const SHOWN_WITHIN_MS = 150;
export const MOST_SEARCH_MS = 8_000;

/** Begins to follow them. A page may send other requests all the time. */
export function followSearches(
  connection: CdpConnection,
  targetId: string,
  text: string,
  limits: Omit<WaitLimits, 'ms'>,
): PageSearches {
  // In the tab's own session, these events are turned on and off for something else.
  const session = createChromeTabSession(connection, targetId);
  const open = new Set<string>();
  const sought = wordsIn(text);
  const allShown = createListeners();
  session.onOwn<SentRequest>('Network.requestWillBeSent', ({ requestId, request }) => {
    const { url, postData = '' } = request;
    const sent = wordsIn(`${unescape(url)} ${postData} ${unescape(postData)}`);
    if (sought !== ' ' && sent.includes(sought)) open.add(requestId);
  });
  // After a failed search, most pages go on showing their old list.
  let hasFailed = false;
  session.onOwn<Response>('Network.responseReceived', ({ requestId, response }) => {
    hasFailed ||= open.has(requestId) && response.status >= 400;
  });
  for (const end of ['Network.loadingFinished', 'Network.loadingFailed'])
    session.onOwn<{ requestId: string; canceled?: boolean }>(end, ({ requestId, canceled = true }) => {
      hasFailed ||= open.has(requestId) && !canceled;
      systemTimers.after(SHOWN_WITHIN_MS, () => open.delete(requestId) && open.size === 0 && allShown.tell());
    });
  session.onOwn<{ frame: { id: string } }>('Page.frameNavigated', ({ frame }) => {
    if (frame.id !== targetId) return;
    open.clear();
    allShown.tell();
  });
  const isEnabled = session.inSession('Network.enable');

  return {
    async areOver() {
      await pause({ ...limits, ms: BEGIN_WITHIN_MS });
      if (open.size > 0) await waitFor(allShown.on, { ...limits, ms: MOST_SEARCH_MS });
      return open.size === 0 && !hasFailed;
    },
    end: () => void isEnabled.then(session.close),
  };
}

/** Begins and ends with a space, so that 5 is not found in 512. */
const wordsIn = (text: string) => ` ${text} `.toLowerCase().replace(/[\s!-/:-@[-`{-~]+/g, ' ');
