import { NEEDS_CONNECTION, type NeedsConnection } from '../ai-agent/needs-connection';
import type { Connectivity } from './platform-interfaces';

/**
 * Runs the read, which returns null if it fails. While offline, returns `NEEDS_CONNECTION` without sending a request, and also if
 * the device goes offline before the response.
 */
export async function readWhenOnline<Answer>(
  connectivity: Pick<Connectivity, 'isOnline'>,
  read: () => Promise<Answer>,
): Promise<Answer | NeedsConnection> {
  if (!connectivity.isOnline()) return NEEDS_CONNECTION;
  const answer = await read();
  return answer === null && !connectivity.isOnline() ? NEEDS_CONNECTION : answer;
}
