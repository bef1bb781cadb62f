import { systemTimers, type Timers } from '../time/timers';
import { withinTime } from '../time/within-time';
import type { TokenSource } from './token-source';

export interface ClientSignOut {
  tokens: Pick<TokenSource, 'beginSignOut' | 'revoke' | 'clear'>;
  /** Deletes the data that the device has stored for the person. */
  reset: { runListeners(): Promise<void>; forgetMark(): Promise<void> };
  push: { unregister(): Promise<void> };
  /** The session with the site itself. It is separate from the sign-in of the client. */
  siteSession: { end(): Promise<void> };
  navigate(path: string): void;
  /** The time limit of each step. */
  timeoutMs: number;
  timers?: Timers;
}

/**
 * Signs the person out. Returns "incomplete" if the data on the device was deleted, but the session with the site has
 * not ended.
 */
export async function endClientSignIn(client: ClientSignOut): Promise<'signed-out' | 'incomplete'> {
  const { tokens, reset, push, siteSession, navigate, timeoutMs, timers = systemTimers } = client;

  const runs = async (name: string, step: () => Promise<void>): Promise<boolean> => {
    try {
      await withinTime(step, timeoutMs, timers);
      return true;
    } catch (error) {
      console.warn(`[sign-out] ${name} failed:`, error);
      return false;
    }
  };

  tokens.beginSignOut();
  await runs('the push unregister', () => push.unregister());
  await runs('the device clearing', () => reset.runListeners());
  await runs('the sign-in revoke', () => tokens.revoke());
  await runs('the token clear', () => tokens.clear());
  await runs('the mark clear', () => reset.forgetMark());

  if (!(await runs('the site logout', () => siteSession.end()))) return 'incomplete';
  navigate('/');
  return 'signed-out';
}
