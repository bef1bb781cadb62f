import type { Message } from './message';
import type { Metadata } from './metadata';
import type { ExternalPlatform } from './sender-types';

export type ConversationType = 'internal' | 'external' | 'ai';

/** A conversation of any type, from the local database or from the site. */
export interface Conversation extends Partial<AiConversationFields> {
  id: string;
  type: ConversationType;
  /** The Agent that replies in an AI conversation. */
  custom_agent_id: string | null;
  title: string | null;
  creator_id: string;
  external_platform: ExternalPlatform | null;
  external_channel_id: string | null;
  project_id?: string | null;
  /** Missing in old rows. A chat with many members is not necessarily a group. */
  is_group?: boolean;
  metadata: Metadata | null;
  created_at: string;
  updated_at: string;
  /** `is_starred`, `is_archived` and `unread_count` belong to the signed-in person. */
  is_starred: boolean;
  is_archived: boolean;
  unread_count: number;
  last_message_at: string | null;
  last_message_preview: string | null;
  last_customer_message_at?: string | null;
  last_message_sender_type?: string | null;
  last_message_sender_id?: string | null;
  /** Has at most one entry: the newest message that is neither deleted nor a thread reply. */
  latest_message: Message[];
  /** Always empty in an AI conversation. */
  participants: Participant[];
}

/** Only present in AI conversations. */
export interface AiConversationFields {
  visibility: 'private' | 'public';
  mode: 'chat' | 'task';
  model: string | null;
  thinking_level: string | null;
  task_wake_at: string | null;
  task_awake_since: string | null;
  task_paused_reason: string | null;
  work_folder_id: string | null;
  is_coding: boolean;
  browser_computer_id: string | null;
  source_conversation_id: string | null;
  continue_point_message_id: string | null;
}

/** A person or a workflow in an internal or customer chat. */
export interface Participant {
  id: string;
  conversation_id: string;
  participant_type: string;
  participant_id: string;
  role: 'admin' | 'member';
  last_read_at: string | null;
  /** The site copies the name and picture into the row, so that they can be shown offline. */
  participant: ParticipantProfile;
}

export interface ParticipantProfile {
  id: string;
  name: string;
  avatarUrl: string | null;
}

export type UnreadCounts = Record<ConversationType, number>;

/** A person with whom a chat can be started, or to whom a customer can be assigned. */
export interface Employee {
  id: string;
  name: string;
  email: string;
}
