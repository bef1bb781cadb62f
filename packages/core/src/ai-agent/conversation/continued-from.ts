import type { NamedAgent } from '../../conversation/chat-agents';
import type { Conversation } from '../../conversation/conversation';
import { getDisplayTitle } from '../../conversation/display-title';

export const CONTINUED_FROM_WORDS = {
  from: (title: string) => `接續自「${title}」`,
  fromDeleted: '接續自一段已刪除的對話',
};

/** The line above the first message of a conversation that continues another one. */
export interface ContinuedFromLine {
  /** Null if the other conversation was deleted. The line is then no link. */
  sourceId: string | null;
  words: string;
}

export function continuedFromLineOf(
  open: Conversation | null,
  synced: readonly Conversation[],
  agents: readonly NamedAgent[],
): ContinuedFromLine | null {
  if (!open?.source_conversation_id) return null;
  // The source is older, so it is synced first. Until this conversation has been synced too, a missing source may still
  // arrive, and must not count as deleted.
  if (!synced.some((each) => each.id === open.id)) return null;
  const source = synced.find((each) => each.id === open.source_conversation_id);
  return source
    ? { sourceId: source.id, words: CONTINUED_FROM_WORDS.from(getDisplayTitle(source, agents)) }
    : { sourceId: null, words: CONTINUED_FROM_WORDS.fromDeleted };
}
