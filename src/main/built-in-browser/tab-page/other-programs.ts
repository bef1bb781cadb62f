import type { ChromeTabSession } from './chrome-tab-session';

/** What Chrome shows by itself. */
const OF_CHROME = /^(https?|about|blob|chrome(-\w+)?|data|devtools|file|filesystem|javascript|view-source):/i;

/**
 * Hears when the page hands an address to another program, as a link to a mail or a meeting does. Chrome mostly asks the
 * person first, in a window of which it tells nothing. Returns the function that ends this, with words for the agent if
 * it happened.
 */
export function hearOtherPrograms({ onOwn }: Pick<ChromeTabSession, 'onOwn'>): () => string | null {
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
