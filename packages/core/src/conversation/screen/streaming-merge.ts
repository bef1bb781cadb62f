import { DRAFT_CONVERSATION_ID } from '../../ai-agent/conversation/ai-conversation';
import type { Message } from '../message';

type Messages = readonly Message[];

/** The messages of the open conversation. If none is open, only those that were just sent to start one. */
export function messagesOnScreen(
  local: Messages,
  overlay: Messages,
  conversationId: string | null,
  hidden: readonly string[],
): Messages {
  return conversationId === null
    ? overlay.filter((message) => message.conversation_id === DRAFT_CONVERSATION_ID)
    : mergeMessagesWithStreaming(local, repliesTo(null, overlay), conversationId, hidden);
}

/** A thread's synced replies, followed by the sent ones that have no row yet. */
export function repliesOnScreen(local: Messages, overlay: Messages, parent: Message): Messages {
  return mergeMessagesWithStreaming(local, repliesTo(parent.id, overlay), parent.conversation_id, []);
}

const repliesTo = (parentId: string | null, overlay: Messages) =>
  overlay.filter((message) => message.parent_id === parentId);

/**
 * The rows of sent messages and of their replies are among this many of the newest. In a long conversation, each search
 * through all rows and each copy of them takes milliseconds.
 */
const NEWEST = 1000;

/**
 * The synced rows, followed by the messages that have no row yet. The site saves a message before its attachments, so
 * the sent message stands in the place of its row until they have come too. Otherwise its pictures would disappear for
 * a moment.
 */
export function mergeMessagesWithStreaming(
  local: Messages,
  overlay: Messages,
  conversationId: string | null,
  hidden: readonly string[],
): Messages {
  const rows = without(local, hidden);
  const newest = rows.slice(-NEWEST);
  const inPlaceOf = new Map<string, Message>();
  const pending = overlay.filter((message) => {
    if (message.conversation_id !== conversationId) return false;
    const row = message.realId && newest.findLast(({ id }) => id === message.realId);
    if (!row) return true;
    if (hasAttachments(message) && !hasAttachments(row)) inPlaceOf.set(row.id, message);
    return false;
  });
  if (pending.length + inPlaceOf.size === 0) return rows;
  const shown = newest.map((row) => inPlaceOf.get(row.id) ?? row);
  // The newest first, so that two messages under the same row keep their order.
  const trailing = pending.toReversed().filter((message) => {
    const { follows } = message;
    const above = follows ? shown.findLastIndex(({ id, realId }) => follows.includes(realId ?? id)) : -1;
    if (above >= 0) shown.splice(above + 1, 0, message);
    return above < 0;
  });
  return rows.toSpliced(rows.length - newest.length, newest.length, ...shown, ...trailing.toReversed());
}

function without(rows: Messages, ids: readonly string[]): Messages {
  if (ids.length === 0) return rows;
  const leftOut = new Set(ids);
  return rows.filter((row) => !leftOut.has(row.id));
}

const hasAttachments = ({ pics, files }: Message) => pics.length > 0 || files.length > 0;
