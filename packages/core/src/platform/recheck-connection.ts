import type { Connectivity } from './platform-interfaces';

/** Looks at the connection again. A look that fails counts as offline. */
export async function recheckConnection(
  connectivity: Pick<Connectivity, 'isOnline' | 'recheck'>,
): Promise<boolean> {
  try {
    return connectivity.recheck ? await connectivity.recheck() : connectivity.isOnline();
  } catch {
    return false;
  }
}
