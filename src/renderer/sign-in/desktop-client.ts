import type { SignInTarget } from '@velmora/core/sign-in/pkce-requests';

/** The program's client id at the site's sign-in, and the permissions that it requests. */
export const DESKTOP_CLIENT_ID = 'velmora-desktop';
export const DESKTOP_SCOPES = ['workspace'] as const;

/** Each sign-in returns to a different port. This address represents all of them. */
export const DESKTOP_SIGN_IN_TARGET: SignInTarget = {
  clientId: DESKTOP_CLIENT_ID,
  redirectUri: 'http://127.0.0.1/oauthredirect',
};
