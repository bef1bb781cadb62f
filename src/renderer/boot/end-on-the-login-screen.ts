import type { TokenSource } from '@velmora/core/sign-in/token-source';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { SignInEndParts } from './desktop-sign-out';
import { START_PATH } from '../../shared/start-path';

/**
 * When the site no longer accepts the page's sign-in, clears the device and goes to the Login Screen. The returned
 * function returns the promise of that work once it has begun, and null before.
 */
export function endOnTheLoginScreen(
  parts: SignInEndParts<Pick<TokenSource, 'subscribe' | 'signOutHasBegun'>> & {
    /** Settles when no typed text would be lost without the person's knowledge. */
    wordsAreCopied(): Promise<void>;
  },
): () => Promise<void> | null {
  const { tokens, deviceClearing, wordsAreCopied, goTo } = parts;
  let ending: Promise<void> | null = null;

  async function end(): Promise<void> {
    deviceClearing.begin();
    await wordsAreCopied();
    await deviceClearing.clear();
    pageUnsavedWork.allowClosing();
    goTo(START_PATH);
  }

  const stop = tokens.subscribe((set) => {
    // A sign-out clears the device by itself.
    if (set !== null || tokens.signOutHasBegun()) return;
    stop();
    ending = end();
  });
  return () => ending;
}
