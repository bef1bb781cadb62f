import { createPkceRequests } from '@velmora/core/sign-in/pkce-requests';
import { unguardedSignIn } from '@velmora/core/sign-in/sign-in-guard';
import { createMemorySignInMemo } from '@velmora/core/sign-in/sign-in-memo';
import { standardPkceCrypto } from '@velmora/core/sign-in/standard-pkce-crypto';
import { createTokenClient } from '@velmora/core/sign-in/token-client';
import { createTokenSource, type SignInOpener, type TokenSource } from '@velmora/core/sign-in/token-source';
import { createWebLocks } from '@velmora/core/web/web-locks';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { DESKTOP_SCOPES, DESKTOP_SIGN_IN_TARGET } from './desktop-client';
import { createVaultTokenStore } from './vault-token-store';

export interface DesktopSignInParts {
  siteAddress: string;
  vault: VelmoraDesktop['tokenVault'];
  fetch: typeof fetch;
  /** Milliseconds since the epoch. */
  now(): number;
}

/** The browser is never opened automatically, but only by the Login Screen's button. */
const LOGIN_SCREEN_ONLY: SignInOpener = { open: async () => ({ ok: false, error: 'login_screen_only' }) };

/** Creates the program's sign-in after it has read the one that is stored in the vault. */
export async function startDesktopSignIn(parts: DesktopSignInParts): Promise<TokenSource> {
  const { siteAddress, vault, fetch, now } = parts;
  const store = createVaultTokenStore(vault);
  const kept = takeKeptSignIn();
  // On a busy computer, this may run before `begin-early.js`, and must then read the vault itself.
  const readAhead = kept ? createVaultTokenStore({ ...vault, read: () => kept }).read() : store.read();
  const tokens = createTokenSource({
    store,
    readAhead: readAhead.catch(signedOutFor),
    opener: LOGIN_SCREEN_ONLY,
    lock: createWebLocks(),
    tokenClient: createTokenClient({ baseUrl: siteAddress, fetch, now }),
    now,
    pkceRequests: createPkceRequests({
      target: DESKTOP_SIGN_IN_TARGET,
      baseUrl: siteAddress,
      scopes: DESKTOP_SCOPES,
      crypto: standardPkceCrypto,
    }),
    memo: createMemorySignInMemo(),
    // The program has no session with the site besides its tokens, so there is nothing to compare them with.
    guard: unguardedSignIn,
  });
  await tokens.start();
  return tokens;
}

/** If the vault cannot be read, the person must sign in again, because another start would fail too. */
function signedOutFor(error: unknown): null {
  console.warn('The kept sign-in could not be read:', error);
  return null;
}

declare global {
  interface Window {
    /** The content of the vault when the page was opened, as `begin-early.js` read it. */
    keptSignIn?: Promise<string | null>;
  }
}

function takeKeptSignIn(page: Window = window): Window['keptSignIn'] {
  const kept = page.keptSignIn;
  delete page.keptSignIn;
  return kept;
}
