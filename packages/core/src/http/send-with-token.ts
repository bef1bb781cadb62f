import type { TokenSource } from '../sign-in/token-source';

/** What a request needs to know of the sign-in that it carries. */
export type RequestTokens = Pick<TokenSource, 'token' | 'ensure'> & Partial<Pick<TokenSource, 'isLeaving'>>;

/** A request that was not sent, since the page is on its way to the sign-in. */
export class LeavingForSignIn extends Error {
  override readonly name = 'LeavingForSignIn';

  constructor() {
    super('The page is leaving to sign in.');
  }
}

/**
 * Sends a request with a valid access token, and once more with a renewed one when the site refuses the
 * first. `send` reads the token of the moment each time it is called.
 */
export async function sendWithToken(
  send: () => Promise<Response>,
  tokens: RequestTokens,
  renews = true,
): Promise<Response> {
  await tokens.ensure();
  if (tokens.isLeaving?.()) throw new LeavingForSignIn();

  const sentToken = tokens.token();
  const response = await send();
  if (response.status !== 401 || sentToken === null || !renews) return response;

  const renewed = await tokens.ensure({ refusedToken: sentToken });
  return renewed === null ? response : send();
}
