import type { MessageTableName } from '../../conversation/watched-message-tables';

/**
 * Whether the screen at `path` shows its own alert for a new message of `table`, so that the page must not show another
 * one. `isCoding` is true for a message of a coding conversation.
 */
export function pageAlertsItself(path: string, table: MessageTableName, isCoding = false): boolean {
  if (path.startsWith('/conversation')) return true;
  if (table !== 'ai_messages') return false;
  // The AI Agent only shows alerts on its conversation tab.
  return path.startsWith(isCoding ? '/coding' : '/ai-agent/conversation');
}
