import type { Participant } from '@velmora/core/conversation/conversation';
import { rawSql } from '../local-chat-store/raw-sql';

type Columns = [createdAt: string | null, id: string, ...rest: (string | null)[]];

/**
 * The people of a chat as one JSON text. With thousands of chats, a row for each person would take most of the time in
 * which the list of chats is read.
 */
export const participantList = rawSql<string>`json_group_array(json_array(created_at, id, conversation_id,
  participant_type, participant_id, participant_name, participant_avatar_url, role, last_read_at))`;

/**
 * The table's own order must not be used, because the sync replaces changed rows: reading a chat would change the order
 * of its avatars.
 */
export function parseParticipants(list: string): Participant[] {
  const rows = JSON.parse(list) as Columns[];
  return rows
    .toSorted(byCreation)
    .map(([, id, chatId, type, personId, name, avatarUrl, role, lastReadAt]) => ({
      id,
      conversation_id: chatId ?? '',
      participant_type: type ?? '',
      participant_id: personId ?? '',
      role: role === 'admin' ? 'admin' : 'member',
      last_read_at: lastReadAt ?? null,
      participant: { id: personId ?? '', name: name ?? '', avatarUrl: avatarUrl ?? null },
    }));
}

function byCreation([oneTime, oneId]: Columns, [otherTime, otherId]: Columns): number {
  const [one, other] = oneTime === otherTime ? [oneId, otherId] : [oneTime ?? '', otherTime ?? ''];
  return one < other ? -1 : 1;
}
