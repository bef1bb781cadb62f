import type { ToolApproval } from '../ai-agent/approval/tool-approval';
import type { ReplyPart } from '../ai-agent/reply/reply-parts';
import type { Metadata } from './metadata';

/** A message of any conversation. The fields from `realId` on are only set by this client. */
export interface Message {
  id: string;
  conversation_id: string;
  /** For a reply in a thread, the id of the thread's first message. */
  parent_id: string | null;
  sender_type: string | null;
  sender_id: string | null;
  type: MessageType;
  /** In old `image` and `file` messages this is the address of the attachment. */
  content: string;
  metadata: Metadata | null;
  /** The site saves a message before its attachments, so both lists may be empty at first. */
  pics: MessageAttachment[];
  files: MessageAttachment[];
  created_at: string;
  reactions: MessageReaction[];
  /** Only set for a message that has thread replies. */
  thread?: ThreadSummary | null;
  sender?: MessageSender;

  /** Only set for a message that the page made itself. It is the id of the synced row that will replace it. */
  realId?: string;
  isTyping?: boolean;
  isThinking?: boolean;
  /** Only set while an AI reply is streaming. A saved reply has them in its `metadata`. */
  replyParts?: readonly ReplyPart[] | null;
  thinking?: string;
  toolApproval?: ToolApproval;
  /** Only on a reply that failed. Its content says why. */
  failed?: boolean;
  /** Only on a reply whose stream ended before the reply was complete, as after a message from another window. */
  isCut?: boolean;
  /**
   * Only on a reply that is not saved yet: ids of saved messages. The reply is shown below the last one of them that is
   * on screen.
   */
  follows?: readonly string[];
}

export const MESSAGE_TYPES = ['text', 'image', 'file', 'system'] as const;

/** A row may have a type that this build does not know. Its content is not shown. */
export type MessageType = (typeof MESSAGE_TYPES)[number] | (string & {});

export interface MessageSender {
  id: string;
  type: string;
  name: string;
  avatarUrl?: string | null;
}

export interface ThreadSummary {
  replies_count: number;
  latest_reply_at: string;
}

export interface MessageAttachment {
  /** A media id. Attachments of an optimistic message have negative ones. */
  id: number | string;
  name: string;
  url: string;
  /** Pictures only. */
  thumb_url?: string | null;
  mime_type: string;
  size: number;
  asset_id?: string | null;
}

export interface MessageReaction {
  emoji: string;
  count: number;
  /** The names are empty if read from the local database, because people are not synced. */
  users: { id: string; type: string; name: string }[];
  /** Whether the signed-in person is one of the users. */
  reacted: boolean;
}

/** A mention in the request that sends a message. */
export interface MentionTarget {
  kind: 'member' | 'workflow';
  id: string;
}

export interface MessageMention extends MentionTarget {
  name: string;
}
