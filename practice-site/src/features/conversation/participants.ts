import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import type { SiteTables } from '../../kit/feature';
import { found } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { avatarUrlOf, type PersonRow } from '../../shared/people';
import type { WorkflowRow } from '../workflow/workflow-rows';
import type { ConversationRow, MessageRow, ParticipantRow } from './rows';

/** The type of a workflow, as a sender and as a member of a group. */
export const WORKFLOW_TYPE = 'workflow';

export const participantsOf = (tables: SiteTables, conversationId: string): ParticipantRow[] =>
  tables.chat_conversation_participants.where({ conversation_id: conversationId });

export const ownParticipant = (tables: SiteTables, personId: string, conversationId: string) =>
  tables.chat_conversation_participants.find({
    conversation_id: conversationId,
    participant_type: USER_PARTICIPANT_TYPE,
    participant_id: personId,
  });

/** Ends the request with a 404 unless the person is in the conversation, so outsiders learn nothing of it. */
export function joinedConversation(
  tables: SiteTables,
  personId: string,
  conversationId: string,
): ConversationRow {
  const conversation = tables.chat_conversations.get(conversationId);
  const isIn = conversation && !conversation.deleted_at && ownParticipant(tables, personId, conversationId);
  return found(isIn && conversation, '找不到這個對話。');
}

/** Like `joinedConversation`, for one of its messages. */
export function readableMessage(tables: SiteTables, personId: string, messageId: string) {
  const row = tables.chat_messages.get(messageId);
  const message: MessageRow = found(row && !row.deleted_at && row, '找不到這則訊息。');
  return { message, conversation: joinedConversation(tables, personId, message.conversation_id ?? '') };
}

/** Adds the person unless they are in the conversation already. */
export function addPerson(
  site: Site,
  conversationId: string,
  person: PersonRow,
  role = 'member',
): ParticipantRow {
  return (
    ownParticipant(site.tables, person.id, conversationId) ??
    addParticipant(site, conversationId, {
      participant_type: USER_PARTICIPANT_TYPE,
      participant_id: person.id,
      role,
      ...profileOf(site, person),
    })
  );
}

export function addWorkflow(
  site: Site,
  conversationId: string,
  { id, name }: Pick<WorkflowRow, 'id' | 'name'>,
): ParticipantRow {
  return addParticipant(site, conversationId, {
    participant_type: WORKFLOW_TYPE,
    participant_id: id,
    participant_name: name,
    role: 'member',
  });
}

/** People are not synced, so the site keeps a copy of each name and picture on the participant rows. */
export function keepParticipantProfilesCurrent(site: Site): void {
  const { people, chat_conversation_participants: participants } = site.tables;
  people.onChange(({ row: person }) => {
    if (!person) return;
    const rows = participants.where({ participant_type: USER_PARTICIPANT_TYPE, participant_id: person.id });
    for (const { id } of rows) participants.patch(id, profileOf(site, person));
  });
}

const profileOf = (site: Site, person: PersonRow) => ({
  participant_name: person.name,
  participant_avatar_url: avatarUrlOf(site, person),
});

function addParticipant(site: Site, conversationId: string, who: Omit<ParticipantRow, 'id'>): ParticipantRow {
  const time = site.time();
  return site.tables.chat_conversation_participants.add({
    ...who,
    conversation_id: conversationId,
    is_starred: 0,
    is_archived: 0,
    // Messages from before a person joined do not count as unread for them.
    last_read_at: time,
    created_at: time,
    updated_at: time,
  });
}
