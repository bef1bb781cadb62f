import { logError } from '@velmora/core/http/log-error';
import type { TokenSource } from '@velmora/core/sign-in/token-source';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { DeviceClearing } from './device-clearing';
import { START_PATH } from '../../shared/start-path';

export interface SignInEndParts<Tokens> {
  tokens: Tokens;
  deviceClearing: Pick<DeviceClearing, 'clear' | 'begin'>;
  /** Loads an address of the program, which starts the page again. */
  goTo(address: string): void;
}

/**
 * Signs the person out, even without a connection: only the last answers to the agent wait for the site, for a moment.
 * This closes all other windows, so the person must have been asked about unsaved work in them (`maySignOut`).
 * Then the stored sign-in is deleted first, because clearing the other data takes seconds, and the window may be closed
 * meanwhile.
 */
export async function desktopSignOut({
  tokens,
  deviceClearing,
  answerTheAgent,
  goTo,
}: SignInEndParts<Pick<TokenSource, 'beginSignOut' | 'revoke' | 'clear'>> & {
  answerTheAgent(): Promise<unknown>;
}): Promise<'signed-out'> {
  // Must come first, so that no app opens the stores again while they are cleared.
  tokens.beginSignOut();
  await answerTheAgent();
  tokens
    .revoke()
    .catch((error: unknown) => console.warn('[sign-in] the site was not told of the sign-out:', error));
  try {
    await tokens.clear();
  } catch (error) {
    logError('[sign-in] the stored sign-in was not deleted:', error);
  }
  deviceClearing.begin();
  await deviceClearing.clear();
  // Without a sign-in, nobody can go on working on this page.
  pageUnsavedWork.allowClosing();
  goTo(START_PATH);
  return 'signed-out';
}
