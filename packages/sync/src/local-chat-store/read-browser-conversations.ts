import type { ChatQueryBuilder } from './local-chat-reader';

export interface BrowserConversationRow {
  id: string;
  /** The computer whose Built-in Browser the conversation uses, or null. */
  browser_computer_id: string | null;
}

export const BROWSER_CONVERSATION_TABLES = ['ai_conversations'];

/** Returns every AI conversation that is not deleted. */
export async function readBrowserConversations(queries: ChatQueryBuilder): Promise<BrowserConversationRow[]> {
  const rows = await queries
    .selectFrom('aiConversations')
    .select(['id', 'browserComputerId'])
    .where('deletedAt', 'is', null)
    .execute();
  return rows.map(({ id, browserComputerId }) => ({ id, browser_computer_id: browserComputerId }));
}
