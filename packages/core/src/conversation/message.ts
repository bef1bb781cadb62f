import type { ToolApproval } from '../ai-agent/approval/tool-approval';
import type { ReplyPart } from '../ai-agent/reply/reply-parts';
import type { Metadata } from './metadata';

/** One message of any conversation. The snake_case names are the site's; the others are this client's. */
export interface Message {
  id: string;
  conversation_id: string;
  /** The first message of the thread that this one replies in. */
  parent_id: string | null;
  sender_type: string | null;
  sender_id: string | null;
  type: MessageType;
  /** In an older `image` or `file` message this is the attachment's address. */
  content: string;
  metadata: Metadata | null;
  /** The site saves a message first and its attachments a moment later, so both lists may start empty. */
  pics: MessageAttachment[];
  files: MessageAttachment[];
  created_at: string;
  reactions: MessageReaction[];
  /** Only set on a top-level message that has replies. */
  thread?: ThreadSummary | null;
  sender?: MessageSender;

  /** Only on a message that the page made itself: the id of the synced row that will replace it. */
  realId?: string;
  isTyping?: boolean;
  isThinking?: boolean;
  /** Only on an AI reply that is still streaming. A saved reply holds these in its `metadata`. */
  replyParts?: readonly ReplyPart[] | null;
  thinking?: string;
  toolApproval?: ToolApproval;
}

export const MESSAGE_TYPES = ['text', 'image', 'file', 'system'] as const;

/** A chat row may carry a word that this build does not know. The screens draw no content for it. */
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
  /** Names are empty when read on the device, because people are not synced. */
  users: { id: string; type: string; name: string }[];
  /** Whether the person reading is one of the users. */
  reacted: boolean;
}

/** A mention as a send names it. */
export interface MentionTarget {
  kind: 'member' | 'workflow';
  id: string;
}

export interface MessageMention extends MentionTarget {
  name: string;
}
