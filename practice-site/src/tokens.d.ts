export interface IssuedTokens {
  access_token: string;
  refresh_token: string;
  expires_in: number;
}
interface SignIn {
  personId: string;
  clientId: string;
  scopes: string[];
  revoked: boolean;
}
interface Code extends Omit<SignIn, 'revoked'> {
  redirectUri: string;
  challenge: string;
  endsAt: number;
}
export type SiteTokens = ReturnType<typeof createSiteTokens>;
/** The site's sign-ins: codes, access tokens and refresh tokens. The signing key is made at the start. */
export declare function createSiteTokens(options: { now(): number; accessSeconds(): number }): {
  newCode(code: Omit<Code, 'endsAt'>): string;
  /** A code counts once, for the client, the return address and the verifier that it was asked with. */
  tradeCode(asked: {
    code: string;
    clientId: string;
    redirectUri: string;
    verifier: string;
  }): IssuedTokens | null;
  renew(asked: { refreshToken: string; clientId: string }): IssuedTokens | null;
  /** Signs a person in without the browser: for tests. */
  signIn: (personId: string, clientId?: string, scopes?: string[]) => IssuedTokens;
  personOf: (token: string) => string | null;
  revoke(token: string): void;
};
export {};
