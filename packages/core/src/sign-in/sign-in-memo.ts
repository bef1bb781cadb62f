/** The last sign-in that was started to add a missing scope. */
export interface SignInAttempt {
  refreshToken: string;
  /** When it may be started again, in milliseconds since the epoch. Null if it must not be repeated. */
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
