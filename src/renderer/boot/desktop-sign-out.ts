import type { TokenSource } from '@velmora/core/sign-in/token-source';
import type { DeviceClearing } from './device-clearing';
import { START_PATH } from '../../shared/start-path';

export interface SignInEndParts<Tokens> {
  tokens: Tokens;
  deviceClearing: Pick<DeviceClearing, 'clear' | 'owe'>;
  /** Settles when no typed words would be lost that the person was not asked about. */
  wordsAreCopied(): Promise<void>;
  /** Sends the page itself to an address of the program, which loads it anew. */
  goTo(address: string): void;
}

/**
 * Signs the person out, offline too: nothing waits for the site. The sign-in is forgotten first, since the clearing takes
 * seconds, and somebody may close the window meanwhile.
 */
export async function desktopSignOut({
  tokens,
  deviceClearing,
  wordsAreCopied,
  goTo,
}: SignInEndParts<Pick<TokenSource, 'beginSignOut' | 'revoke' | 'clear'>>): Promise<'signed-out'> {
  // First of all, so that no app opens the stores again while they are emptied.
  tokens.beginSignOut();
  tokens.revoke().catch((error: unknown) => console.warn('[sign-in] the site was not told:', error));
  try {
    await tokens.clear();
  } catch (error) {
    console.error('[sign-in] the sign-in was not forgotten:', error);
  }
  deviceClearing.owe();
  await wordsAreCopied();
  await deviceClearing.clear();
  goTo(START_PATH);
  return 'signed-out';
}
