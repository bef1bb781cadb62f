import { NEEDS_CONNECTION, type NeedsConnection } from '../ai-agent/needs-connection';
import type { Connectivity } from './platform-interfaces';

/** Offline nothing is sent, and the answer says so; online the read answers as it does by itself. */
export async function readWhenOnline<Answer>(
  connectivity: Pick<Connectivity, 'isOnline'>,
  read: () => Promise<Answer>,
): Promise<Answer | NeedsConnection> {
  return connectivity.isOnline() ? read() : NEEDS_CONNECTION;
}
