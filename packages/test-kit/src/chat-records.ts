/*
 * Builds whole chat records for tests that care about only a few fields. `fields` is spread last,
 * so it wins over the defaults, and a nested value such as `metadata` is replaced as a whole
 * rather than merged. The default message and participant carry the id `c1` of the default
 * conversation, so the three fit together unless a test changes it.
 */
import type { Conversation, Participant } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';

/** A message of `chen`, for tests of rules that need no site. */
export const messageWith = (fields: Partial<Message> = {}): Message => ({
  id: 'm1',
  conversation_id: 'c1',
  parent_id: null,
  sender_type: USER_PARTICIPANT_TYPE,
  sender_id: 'chen',
  type: 'text',
  content: '',
  metadata: null,
  pics: [],
  files: [],
  created_at: '2026-07-15T02:00:00Z',
  reactions: [],
  ...fields,
});

/** An internal chat with nobody in it. */
export const conversationWith = (fields: Partial<Conversation> = {}): Conversation => ({
  id: 'c1',
  type: 'internal',
  custom_agent_id: null,
  title: null,
  creator_id: '',
  external_platform: null,
  external_channel_id: null,
  metadata: null,
  created_at: '2026-07-01T02:00:00Z',
  updated_at: '2026-07-01T02:00:00Z',
  is_starred: false,
  is_archived: false,
  unread_count: 0,
  last_message_at: null,
  last_message_preview: null,
  latest_message: [],
  participants: [],
  ...fields,
});

/**
 * For `lin` the record's own id becomes `participant-lin`, while `participant_id` stays `lin`, the
 * form that a message's `sender_id` takes.
 */
export const participantWith = (
  id: string,
  name: string,
  fields: Partial<Participant> = {},
): Participant => ({
  id: `participant-${id}`,
  conversation_id: 'c1',
  participant_type: USER_PARTICIPANT_TYPE,
  participant_id: id,
  role: 'member',
  last_read_at: null,
  participant: { id, name, avatarUrl: null },
  ...fields,
});
