import type { Connectivity } from './platform-interfaces';

/** Checks the connection again. If the check fails, it counts as offline. */
export async function recheckConnection(
  connectivity: Pick<Connectivity, 'isOnline' | 'recheck'>,
): Promise<boolean> {
  try {
    return connectivity.recheck ? await connectivity.recheck() : connectivity.isOnline();
  } catch {
    return false;
  }
}
