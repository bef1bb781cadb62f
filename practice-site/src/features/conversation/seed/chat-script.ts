/*
 * Turns a conversation written as a script into table rows. `plantChat` stores the conversation,
 * then its people and workflows, then its lines, and last the read, star and archive state of each
 * person. That order matters, because `plantLine` finds senders and mentions among the
 * participants already stored. Times are given relative to the site's clock, and `timeOf` makes
 * stored times of them.
 */
import { dateKeyOf, STORED_TIME_OFFSET } from '@velmora/core/time/time-words';
import type { MessageMention } from '@velmora/core/conversation/message';
import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import type { Site } from '../../../kit/site';
import { addPerson, addWorkflow, ownParticipant, participantsOf, WORKFLOW_TYPE } from '../participants';
import type { ConversationRow, ParticipantRow } from '../rows';
import { saveMessage, withAttachments, type NewMessage } from '../save-message';

/** Minutes ago, or days ago with a time on the Taipei clock. */
type When = number | [daysAgo: number, clock: string];

/** `who` is the id of a person or a workflow, or "customer". */
type Line = [when: When, who: string, content: string, extras?: Extras];

interface Extras extends Pick<NewMessage, 'pics' | 'files' | 'metadata' | 'type'> {
  /** The people who gave each reaction. */
  reactions?: Record<string, string[]>;
  thread?: Line[];
}

/** A seeded conversation, written down as it was held. */
export interface ChatScript {
  /**
   * These fields are spread over the defaults in `plantChat`, so a customer chat can replace the
   * type `internal`.
   */
  row: ConversationRow;
  /** The first of them made the conversation. */
  people: string[];
  workflows?: string[];
  /**
   * Oldest first, since unread counts are taken from the end of this list.
   */
  lines: Line[];
  /** How many of the last lines each person has not read. */
  unread?: Record<string, number>;
  starredBy?: string[];
  archivedBy?: string[];
}

export function plantChat(site: Site, script: ChatScript): void {
  const { tables } = site;
  const { row, people, lines } = script;
  const createdAt = timeOf(site, [14, '09:00']);
  tables.chat_conversations.put({
    type: 'internal',
    is_group: 0,
    creator_id: people[0],
    created_at: createdAt,
    ...row,
  });
  // The people must already be in the table, as nothing here handles an unknown id.
  for (const id of people)
    addPerson(site, row.id, tables.people.get(id)!, id === people[0] ? 'admin' : 'member');
  for (const id of script.workflows ?? []) addWorkflow(site, row.id, tables.workflows.get(id)!);

  // Holds the times of the top-level lines only, so replies in a thread do not count as unread
  // lines.
  const times = lines.map((line) => plantLine(site, row, line, null));
  for (const id of people) {
    // With 9 lines and 2 unread, `at(-3)` gives the time of the seventh. When every line is unread
    // the index falls outside the list, and the conversation's own creation time is used.
    tables.chat_conversation_participants.patch(ownParticipant(tables, id, row.id)!.id, {
      last_read_at: times.at(-1 - (script.unread?.[id] ?? 0)) ?? createdAt,
      is_starred: Number(script.starredBy?.includes(id) ?? false),
      is_archived: Number(script.archivedBy?.includes(id) ?? false),
    });
  }
}

/** Returns the time of the message. */
function plantLine(site: Site, chat: ConversationRow, line: Line, parentId: string | null): string {
  const [when, who, content, { reactions = {}, thread = [], ...extras } = {}] = line;
  const participants = participantsOf(site.tables, chat.id);
  // No participant has the id "customer", so such a line falls back to the chat's platform as
  // sender type and to an id made from the chat's id.
  const sender = participants.find(({ participant_id }) => participant_id === who);
  const createdAt = timeOf(site, when);
  const message = saveMessage(site, {
    ...extras,
    conversationId: chat.id,
    parentId,
    senderType: sender?.participant_type ?? chat.external_platform!,
    senderId: sender ? who : `customer-${chat.id}`,
    content,
    mentions: participants.filter((each) => content.includes(`@${each.participant_name}`)).map(mentionOf),
    createdAt,
  });
  site.tables.chat_messages.put(withAttachments(message, extras));

  for (const [emoji, userIds] of Object.entries(reactions)) {
    for (const userId of userIds) {
      const user = { user_type: USER_PARTICIPANT_TYPE, user_id: userId };
      site.tables.chat_message_reactions.add({
        message_id: message.id,
        emoji,
        ...user,
        created_at: site.time(),
      });
    }
  }
  for (const reply of thread) plantLine(site, chat, reply, message.id);
  return createdAt;
}

const mentionOf = (participant: ParticipantRow): MessageMention => ({
  kind: participant.participant_type === WORKFLOW_TYPE ? 'workflow' : 'member',
  id: participant.participant_id!,
  name: participant.participant_name!,
});

/**
 * A pair goes back whole days, keeps only the date and puts the given clock time on it. A negative
 * number of days lies ahead: `[-2, '09:00']` is the day after tomorrow at nine.
 */
export function timeOf(site: Site, when: When): string {
  if (typeof when === 'number') return site.ago(when);
  const day = dateKeyOf(new Date(site.ago(when[0] * 24 * 60)));
  return new Date(`${day}T${when[1]}${STORED_TIME_OFFSET}`).toISOString();
}
