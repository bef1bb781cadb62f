/*
 * Builds the content of the question that is asked before a channel moves: which workflows lose
 * access, and what happens to its customer conversations.
 */
import { WORKFLOW_KIND } from '../../permission/grantee-kinds';
import { MOVE_LIST_CLEARED, type MoveSection } from '../../permission/move-words';
import { noneWords } from '../../async/read';

export const CHANNEL_MOVE_LOSERS_HEADING = '這些工作流會失去授權：';
export const CHANNEL_MOVE_NONE = noneWords('沒有工作流會失去授權。');
export const CHANNEL_MOVE_SECTIONS: readonly MoveSection[] = [
  { kind: WORKFLOW_KIND, heading: CHANNEL_MOVE_LOSERS_HEADING },
];

export const channelMoveListLine = (customerChats: number, destination: string) =>
  `${MOVE_LIST_CLEARED}這個頻道的 ${customerChats} 段客戶對話會移到「${destination}」，讀取它們的人會跟著改變，負責人與通知對象會清除。`;

/** The question before a channel is moved to another place. */
export const channelMove = (customerChats: number) => ({
  sections: CHANNEL_MOVE_SECTIONS,
  none: CHANNEL_MOVE_NONE,
  // The draft is ignored, since the line depends only on the destination and on the count given to
  // `channelMove`.
  listLine: (_draft: unknown, destination: string) => channelMoveListLine(customerChats, destination),
});
