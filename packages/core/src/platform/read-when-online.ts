import { NEEDS_CONNECTION, type NeedsConnection } from '../ai-agent/needs-connection';
import type { Connectivity } from './platform-interfaces';

/** Runs the read. While offline, returns `NEEDS_CONNECTION` without sending a request. */
export async function readWhenOnline<Answer>(
  connectivity: Pick<Connectivity, 'isOnline'>,
  read: () => Promise<Answer>,
): Promise<Answer | NeedsConnection> {
  return connectivity.isOnline() ? read() : NEEDS_CONNECTION;
}
