import { SignInEnded } from './http-client';

/**
 * Logs an error of the program. A request that was refused because the sign-in has ended is none: the Login Screen
 * follows, and tells the person.
 */
export function logError(...given: unknown[]): void {
  if (!given.some((each) => each instanceof SignInEnded)) console.error(...given);
}
