import type { Site } from '../../kit/site';
import type { Table } from '../../kit/table';

const ORIGIN_OF_A_STORED_FILE = /http:\/\/[\w.]+:\d+(?=\/media\/)/g;

/**
 * Corrects the addresses of pictures and files in chat rows. They name the site's port, which may be another one when a
 * site starts again with its kept data.
 */
export function followSiteAddress({ tables, address }: Site): void {
  const rewrite = <Row extends { id: string }>(table: Table<Row>, column: keyof Row) => {
    for (const row of table.all()) {
      const text = row[column];
      if (typeof text !== 'string') continue;
      const current = text.replace(ORIGIN_OF_A_STORED_FILE, address);
      if (current !== text) table.put({ ...row, [column]: current });
    }
  };
  rewrite(tables.chat_conversations, 'metadata');
  rewrite(tables.chat_conversation_participants, 'participant_avatar_url');
  rewrite(tables.chat_messages, 'metadata');
  rewrite(tables.ai_messages, 'metadata');
  rewrite(tables.chat_scheduled_messages, 'metadata');
}
