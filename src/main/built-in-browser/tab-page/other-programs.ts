import type { ChromeTabSession } from './chrome-tab-session';

/** The schemes of addresses that Chrome opens by itself. */
const OF_CHROME = /^(https?|about|blob|chrome(-\w+)?|data|devtools|file|filesystem|javascript|view-source):/i;

/**
 * Notices when the page opens an address in another program, such as a link to a mail or a meeting. Chrome usually
 * asks the person first, in a window that it does not report. Returns the function that ends this. That function
 * returns a message for the agent if it happened.
 */
export function followOtherPrograms({ onOwn }: Pick<ChromeTabSession, 'onOwn'>): () => string | null {
  let words: string | null = null;
  const unsubscribe = onOwn<{ url: string }>('Page.frameStartedNavigating', ({ url }) => {
    const scheme = /^[a-z][a-z\d+.-]*:/i.exec(url)?.[0];
    if (scheme === undefined || OF_CHROME.test(scheme)) return;
    words = `The page wants another program to open a "${scheme}" address. A window of the browser may be asking the person whether it may.`;
  });
  return () => {
    unsubscribe();
    return words;
  };
}
