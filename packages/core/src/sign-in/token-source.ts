/** The sign-in of one person. Its four members are written and cleared together. */
export interface TokenSet {
  accessToken: string;
  /** The site gives a new one at every renewal. */
  refreshToken: string;
  /** Milliseconds since the epoch. */
  expiresAt: number;
  /** The id of the person the access token belongs to. */
  ownerId: string | null;
}

export interface EnsureOptions {
  /** The access token that the site just refused with 401. */
  refusedToken?: string | null;
}

/** The one writer of a client's `TokenSet`. */
export interface TokenSource {
  /** Reads the stored set, once. */
  start(): Promise<void>;
  current(): TokenSet | null;
  /** The held access token as it is, whether or not it has run out. */
  token(): string | null;
  /** True for a moment after the page was sent away to sign in. */
  isLeaving(): boolean;
  /** Answers a valid access token, renewed where needed, or null when there is none to be had. */
  ensure(options?: EnsureOptions): Promise<string | null>;
  /** Trades a code for a set and keeps it. Answers the new access token, or null. */
  finishSignIn(code: string, verifier: string, redirectUri?: string): Promise<string | null>;
  /** Signs the stored set out on the site. */
  revoke(): Promise<void>;
  /** Forgets the set in memory and in the store. */
  clear(): Promise<void>;
  /** The listener hears every change of the set. The answer stops it. */
  subscribe(listener: (set: TokenSet | null) => void): () => void;
  /** The listener is called after a sign-in kept a new set. The answer stops it. */
  onSignIn(listener: () => void): () => void;
  /** From here on nobody is signed in anew, and no sign-in listener is called. */
  beginSignOut(): void;
  signOutHasBegun(): boolean;
}
