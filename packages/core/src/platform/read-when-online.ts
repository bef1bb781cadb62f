import { NEEDS_CONNECTION, type NeedsConnection } from '../ai-agent/needs-connection';
import type { Connectivity } from './platform-interfaces';

/** Runs the read. Offline it sends nothing and returns `NEEDS_CONNECTION`. */
export async function readWhenOnline<Answer>(
  connectivity: Pick<Connectivity, 'isOnline'>,
  read: () => Promise<Answer>,
): Promise<Answer | NeedsConnection> {
  return connectivity.isOnline() ? read() : NEEDS_CONNECTION;
}
