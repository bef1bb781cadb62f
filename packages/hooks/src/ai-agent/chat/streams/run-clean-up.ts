import { withReplyEnded } from '@velmora/core/ai-agent/reply/reply-part-builders';
import type { Message } from '@velmora/core/conversation/message';
import type { AiChatStore } from '../store/ai-chat-state';
import { STREAM_CUT_WORDS } from './stream-failure-words';
import type { Received, RunOverlay } from './stream-run';

/** Hides the messages that a run replaces, and returns the ids of the hidden rows. */
export function hideReplaced(
  chat: AiChatStore,
  ids: readonly string[],
  { user, ai }: Pick<RunOverlay, 'user' | 'ai'>,
): string[] {
  const { overlay, releaseOverlay, hideMessages } = chat.getState();
  // The row of an overlay message may sync at any moment, so the row is hidden.
  const idsOfRows = ids.map((id) => overlay.find((message) => message.id === id)?.realId ?? id);
  // An edit that is sent again also replaces its first try, but has the same rows.
  const rowIds = idsOfRows.filter((id) => id !== user?.realId && id !== ai.realId);
  hideMessages(rowIds);
  ids.forEach(releaseOverlay);
  return rowIds;
}

/** Shows the reason below what the reply has said so far. */
export function failReply(chat: AiChatStore, replyId: string, reason: string): void {
  const parts = overlayMessage(chat, replyId)?.replyParts ?? [];
  chat.getState().patchOverlay(replyId, {
    content: reason,
    failed: true,
    replyParts: parts.length > 0 ? withReplyEnded(parts) : null,
    isTyping: false,
    isThinking: false,
  });
}

/**
 * Ends a reply when its stream has ended, so that nothing in it looks unfinished. An empty reply is removed, or says
 * that the connection was lost.
 */
export function settleReply(chat: AiChatStore, replyId: string, { cut }: { cut: boolean }): void {
  const { patchOverlay, releaseOverlay } = chat.getState();
  const reply = overlayMessage(chat, replyId);
  if (!reply?.replyParts) return;

  if (reply.replyParts.length > 0 || reply.toolApproval) {
    patchOverlay(replyId, {
      replyParts: withReplyEnded(reply.replyParts),
      isTyping: false,
      isThinking: false,
      isCut: cut && !reply.toolApproval,
    });
  } else if (cut) {
    failReply(chat, replyId, STREAM_CUT_WORDS);
  } else {
    releaseOverlay(replyId);
  }
}

/**
 * Removes the overlay messages of a run once their rows have synced, and shows the hidden rows again. Returns the ids
 * of the messages for which the site has not confirmed a row.
 */
export function cleanUpRun(
  chat: AiChatStore,
  { user, ai, userNeedsAttachments }: RunOverlay,
  { userMessage, aiMessage }: Received,
  hiddenRowIds: readonly string[],
): string[] {
  const { scheduleOverlayCleanup, unhideMessages } = chat.getState();
  const untilSynced = (id: string, needsAttachments: boolean) => {
    const rowId = overlayMessage(chat, id)?.realId;
    return scheduleOverlayCleanup([id], rowId ? [{ id: rowId, needsAttachments }] : [], 'ai_messages');
  };

  if (user) void untilSynced(user.id, userNeedsAttachments);
  const replySynced = untilSynced(ai.id, false);
  const replySaved = aiMessage !== null || overlayMessage(chat, ai.id)?.toolApproval !== undefined;

  // The site deletes the replaced rows before it saves the new reply. If they were shown before that reply has synced,
  // they would appear again for a moment.
  if (replySaved) void replySynced.then(() => unhideMessages(hiddenRowIds));
  else unhideMessages(hiddenRowIds);

  return [...(user && !userMessage ? [user.id] : []), ...(replySaved ? [] : [ai.id])];
}

function overlayMessage(chat: AiChatStore, id: string): Message | undefined {
  return chat.getState().overlay.find((message) => message.id === id);
}
