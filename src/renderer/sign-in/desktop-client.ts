import type { SignInTarget } from '@velmora/core/sign-in/pkce-requests';

/** The name by which the site knows the program at a sign-in, and what the program asks to be allowed. */
export const DESKTOP_CLIENT_ID = 'velmora-desktop';
export const DESKTOP_SCOPES = ['workspace'] as const;

/** Each sign-in returns to a port of its own; this address stands for all of them. */
export const DESKTOP_SIGN_IN_TARGET: SignInTarget = {
  clientId: DESKTOP_CLIENT_ID,
  redirectUri: 'http://127.0.0.1/oauthredirect',
};
