/** The last sign-in that was tried so that a token set gains a scope. */
export interface SignInAttempt {
  refreshToken: string;
  /** When it may be tried again, in milliseconds since the epoch; null once it is final. */
  retryAt: number | null;
}

export interface SignInMemo {
  get(): SignInAttempt | null;
  set(attempt: SignInAttempt): void;
}

export function createMemorySignInMemo(): SignInMemo {
  let last: SignInAttempt | null = null;
  return {
    get: () => last,
    set: (attempt) => void (last = attempt),
  };
}
