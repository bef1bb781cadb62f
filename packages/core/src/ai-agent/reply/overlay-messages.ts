import type { Message, MessageAttachment, MessageMention } from '../../conversation/message';
import { USER_PARTICIPANT_TYPE } from '../../conversation/sender-types';

interface OverlayIds {
  id: string;
  conversationId: string;
  /** The id of the row that the site will save. */
  realId: string;
  createdAt: string;
}

/** The person's message as it is shown until its row has synced. */
export function optimisticUserMessage(
  given: OverlayIds & {
    content: string;
    sender: { id: string; name: string; avatarUrl?: string | null };
    pics?: MessageAttachment[];
    files?: MessageAttachment[];
    mentions?: readonly MessageMention[];
  },
): Message {
  const { content, sender, pics = [], files = [], mentions = [] } = given;
  return {
    ...emptyMessage(given),
    sender_type: USER_PARTICIPANT_TYPE,
    sender_id: sender.id,
    sender: { id: sender.id, type: USER_PARTICIPANT_TYPE, name: sender.name, avatarUrl: sender.avatarUrl },
    content,
    metadata: mentions.length > 0 ? { mentions } : null,
    pics,
    files,
  };
}

/** A reply before its first event. `model` is null on 自動, because the site has not chosen one yet. */
export function streamingAiMessage(
  given: OverlayIds & { model: string | null; follows: readonly string[] },
): Message {
  return {
    ...emptyMessage(given),
    follows: given.follows,
    sender_type: 'ai',
    metadata: given.model ? { model: given.model } : null,
    isTyping: true,
    isThinking: false,
    replyParts: [],
  };
}

function emptyMessage({ id, conversationId, realId, createdAt }: OverlayIds): Message {
  return {
    id,
    conversation_id: conversationId,
    realId,
    parent_id: null,
    sender_type: null,
    sender_id: null,
    type: 'text',
    content: '',
    metadata: null,
    pics: [],
    files: [],
    created_at: createdAt,
    reactions: [],
  };
}
