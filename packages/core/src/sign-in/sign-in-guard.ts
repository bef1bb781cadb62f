/** Watches whether the site's own session still belongs to the person of the stored token set. */
export interface SignInGuard<Mark = unknown> {
  /**
   * "changed": somebody else signed in on the site, so the set is forgotten everywhere. "stale": another tab
   * put a different person's set in place, so this page alone drops it.
   */
  verify(): Promise<'unchanged' | 'changed' | 'stale'>;
  markNow(): Promise<Mark>;
  recordSignIn(mark: Mark): Promise<void>;
}

/** For a client under which nobody else signs in. */
export const unguardedSignIn: SignInGuard = {
  verify: () => Promise.resolve('unchanged'),
  markNow: () => Promise.resolve(null),
  recordSignIn: () => Promise.resolve(),
};
