/*
 * Carries one sign-in from the return address through the browser to the stored tokens, and
 * reduces whatever happens to one `SignInOutcome`. The steps depend on each other: the address
 * goes into the request, and the request's state and verifier are needed to accept the answer.
 */
import { logError } from '@velmora/core/http/log-error';
import { createPkceRequests, readAuthorizationResult } from '@velmora/core/sign-in/pkce-requests';
import { standardPkceCrypto } from '@velmora/core/sign-in/standard-pkce-crypto';
import { SignInNotStored, type TokenSource } from '@velmora/core/sign-in/token-source';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { DESKTOP_CLIENT_ID, DESKTOP_SCOPES } from './desktop-client';

/** "not-kept" means that the system has no secret store in which the sign-in could be kept. */
export type SignInOutcome = 'signed-in' | 'failed' | 'cancelled' | 'timed-out' | 'not-kept';

/**
 * Takes only the few functions that a sign-in uses, so a test can replace them with plain objects.
 */
export interface BrowserSignInParts {
  signIn: Pick<VelmoraDesktop['signIn'], 'openReturnAddress' | 'open'>;
  siteAddress: string;
  tokens: Pick<TokenSource, 'finishSignIn'>;
}

/** Signs the person in on the site's own page, in the computer's browser. Never rejects. */
export async function signInThroughTheBrowser(parts: BrowserSignInParts): Promise<SignInOutcome> {
  const { signIn, siteAddress, tokens } = parts;
  try {
    // Comes first because the port differs each time, and the same address is needed again for the
    // exchange.
    const redirectUri = await signIn.openReturnAddress();
    const login = await createPkceRequests({
      target: { clientId: DESKTOP_CLIENT_ID, redirectUri },
      baseUrl: siteAddress,
      scopes: DESKTOP_SCOPES,
      crypto: standardPkceCrypto,
    }).create();

    const answer = await signIn.open(login.authorizationUrl);
    if (answer.kind === 'cancelled' || answer.kind === 'timed-out') return answer.kind;
    if (answer.kind !== 'returned') return 'failed';

    // An answer with another state, or with an error such as `access_denied`, ends here, before
    // any code is exchanged.
    const result = readAuthorizationResult(answer.query, login.state);
    if (!result.ok) return 'failed';
    const token = await tokens.finishSignIn(result.code, login.verifier, redirectUri);
    return token === null ? 'failed' : 'signed-in';
  } catch (error) {
    logError('[sign-in] the sign-in failed:', error);
    return error instanceof SignInNotStored ? 'not-kept' : 'failed';
  }
}
