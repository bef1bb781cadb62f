/** Checks whether the site's own session still belongs to the person whose tokens are stored. */
export interface SignInGuard<Mark = unknown> {
  /**
   * "changed": another person has signed in at the site, so the tokens are deleted everywhere. "stale": another tab has
   * stored the tokens of another person, so only this page drops its own.
   */
  verify(): Promise<'unchanged' | 'changed' | 'stale'>;
  /** Returns a mark of the site's current session. Called before a sign-in gets its tokens. */
  markNow(): Promise<Mark>;
  /** Called with that mark after the tokens were stored. */
  recordSignIn(mark: Mark): Promise<void>;
}

/** For clients that have no separate session with the site. */
export const unguardedSignIn: SignInGuard = {
  verify: () => Promise.resolve('unchanged'),
  markNow: () => Promise.resolve(null),
  recordSignIn: () => Promise.resolve(),
};
