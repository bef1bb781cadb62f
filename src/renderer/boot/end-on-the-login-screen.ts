import type { TokenSource } from '@velmora/core/sign-in/token-source';
import type { SignInEndParts } from './desktop-sign-out';
import { START_PATH } from '../../shared/start-path';

/**
 * Ends the page on the Login Screen, with the device cleared, once the site accepts its sign-in no more. The answer
 * tells the ending under way, if there is one.
 */
export function endOnTheLoginScreen({
  tokens,
  deviceClearing,
  goTo,
}: SignInEndParts<Pick<TokenSource, 'subscribe' | 'signOutHasBegun'>>): () => Promise<void> | null {
  let ending: Promise<void> | null = null;
  const stop = tokens.subscribe((set) => {
    // A sign-out clears the device by itself.
    if (set !== null || tokens.signOutHasBegun()) return;
    stop();
    ending = deviceClearing.clear().then(() => goTo(START_PATH));
  });
  return () => ending;
}
