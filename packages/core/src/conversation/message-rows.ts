/*
 * Shapes plain rows into the sender and thread summary of a message. Senders are looked up in a
 * map that must be filled with the keys of `senderKey`, because `buildSender` reads it with the
 * same function.
 */
import type { MessageSender, ThreadSummary } from './message';

/** Names and pictures of the senders, by `senderKey`. */
export type SendersMap = ReadonlyMap<string, { name: string; avatarUrl: string | null }>;

/**
 * The type is part of the key, so a user and an agent with the same id stay apart.
 */
export function senderKey(type: string, id: string): string {
  return `${type}:${id}`;
}

export function buildSender(
  row: { senderType: string | null; senderId: string | null },
  sendersMap: SendersMap,
): MessageSender | undefined {
  const { senderType: type, senderId: id } = row;
  if (!type || !id) return undefined;
  const found = sendersMap.get(senderKey(type, id));
  // A sender that is not in the map gives undefined, just like a row without a type or id.
  return found && { id, type, name: found.name, avatarUrl: found.avatarUrl };
}

export interface ThreadRow {
  parentId: string | null;
  repliesCount: number | string | bigint;
  latestReplyAt: string | null;
}

/** The summaries of threads by the id of their first message. */
export function buildThreadMap(rawThreads: readonly ThreadRow[]): Map<string, ThreadSummary> {
  const threads = new Map<string, ThreadSummary>();
  for (const { parentId, repliesCount, latestReplyAt } of rawThreads) {
    if (!parentId) continue;
    // The count may arrive as text or bigint, so '3' and 3n both become 3. A second row for the
    // same parent would replace the first.
    threads.set(parentId, { replies_count: Number(repliesCount), latest_reply_at: latestReplyAt ?? '' });
  }
  return threads;
}
