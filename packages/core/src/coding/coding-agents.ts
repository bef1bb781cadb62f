/*
 * Keeps the agents that allow coding, in their given order.
 */
import type { OfferedAgent } from '../conversation/chat-config';

export function agentsForCoding(directory: readonly OfferedAgent[]): OfferedAgent[] {
  return directory.filter((agent) => agent.allowsCoding);
}
