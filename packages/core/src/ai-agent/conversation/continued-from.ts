import type { NamedAgent } from '../../conversation/chat-agents';
import type { Conversation } from '../../conversation/conversation';
import { getDisplayTitle } from '../../conversation/display-title';

export const CONTINUED_FROM_WORDS = {
  from: (title: string) => `接續自「${title}」`,
  fromDeleted: '接續自一段已刪除的對話',
};

/** The line above the first message of a Continued Conversation. */
export interface ContinuedFromLine {
  /** Null when the source is deleted, and the line opens nothing. */
  sourceId: string | null;
  words: string;
}

export function continuedFromLineOf(
  open: Conversation | null,
  synced: readonly Conversation[],
  agents: readonly NamedAgent[],
): ContinuedFromLine | null {
  if (!open?.source_conversation_id) return null;
  // The source is older, so it syncs first. Until this conversation has synced too, a source that is missing
  // may still arrive, and must not be taken for deleted.
  if (!synced.some((each) => each.id === open.id)) return null;
  const source = synced.find((each) => each.id === open.source_conversation_id);
  return source
    ? { sourceId: source.id, words: CONTINUED_FROM_WORDS.from(getDisplayTitle(source, agents)) }
    : { sourceId: null, words: CONTINUED_FROM_WORDS.fromDeleted };
}
