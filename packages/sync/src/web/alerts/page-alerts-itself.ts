import type { MessageTableName } from '../../conversation/watched-message-tables';

/** Whether the screen at `path` alerts such a message itself, so that the page's alerts must leave it alone. */
export function pageAlertsItself(path: string, table: MessageTableName, isCoding = false): boolean {
  if (path.startsWith('/conversation')) return true;
  if (table !== 'ai_messages') return false;
  // The AI Agent alerts only on its conversation tab.
  return path.startsWith(isCoding ? '/coding' : '/ai-agent/conversation');
}
