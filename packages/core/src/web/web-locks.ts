import type { SignInLock } from '../sign-in/token-source';

/** The page engine's locks, which all pages of one origin share. */
export function createWebLocks(locks: LockManager = navigator.locks): SignInLock {
  return {
    run: <Answer>(name: string, work: () => Promise<Answer>) => locks.request(name, work) as Promise<Answer>,
  };
}
