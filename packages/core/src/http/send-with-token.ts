import type { TokenSource } from '../sign-in/token-source';

/** The part of the sign-in that requests need. */
export type RequestTokens = Pick<TokenSource, 'token' | 'ensure'> &
  Partial<Pick<TokenSource, 'isLeaving' | 'signInHasEnded'>>;

/** The request was not sent, because the page is about to be left, so that the person can sign in again. */
export class LeavingForSignIn extends Error {
  override readonly name = 'LeavingForSignIn';

  constructor() {
    super('The page is leaving to sign in.');
  }
}

/**
 * Sends a request with a valid access token. If the site refuses it, sends the request once more with a new token.
 * `send` must read the current token each time.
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
