import { failureOf, responseWasLost } from './request-failures';

/**
 * Whether a failed request was carried out all the same: its response may have been lost, now or at an earlier try,
 * after which the site no longer finds the thing. Only then does `look` ask the site.
 */
export async function isDoneAfterAll(error: unknown, look: () => Promise<boolean>): Promise<boolean> {
  const mayBeDone = responseWasLost(error) || failureOf(error)?.status === 404;
  return mayBeDone && (await look().catch(() => false));
}
