import { systemTimers, type Timers } from '../time/timers';
import { withinTime } from '../time/within-time';
import type { TokenSource } from './token-source';

export interface ClientSignOut {
  tokens: Pick<TokenSource, 'beginSignOut' | 'revoke' | 'clear'>;
  /** Empties the device of what it keeps for the person. */
  reset: { runListeners(): Promise<void>; forgetMark(): Promise<void> };
  push: { unregister(): Promise<void> };
  /** The site's own session, beside the client's sign-in. */
  siteSession: { end(): Promise<void> };
  navigate(path: string): void;
  /** How long each step may take. */
  timeoutMs: number;
  timers?: Timers;
}

/** Signs out of a client. "incomplete": the device is cleared, but the site still holds its session. */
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
