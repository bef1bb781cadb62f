/*
 * Decides what a person may report and what their blocks hide. The message rules first reduce a
 * sender to a member's id, or to null for everyone else, so workflows and other senders are
 * neither reportable nor hidden. The sets of blocked and revealed ids belong to the caller and are
 * only read.
 */
import type { Conversation } from '../conversation';
import type { Message } from '../message';
import { getLastMessagePreview, lastMessageSenderOf } from '../message-preview';
import { isOptimisticMessage } from '../optimistic-message';
import { senderKindOf } from '../sender-types';
import { BLOCKED_LINE_WORDS } from './person-block-words';

type Sender = Pick<Message, 'sender_type' | 'sender_id'>;

/** True for another member's saved message in an internal chat. */
export function isReportableMessage(
  message: Sender & Pick<Message, 'id' | 'isTyping'>,
  conversation: Pick<Conversation, 'type'> | null | undefined,
  currentUserId: string | null | undefined,
): boolean {
  const memberId = memberIdOf(message);
  return (
    conversation?.type === 'internal' &&
    memberId !== null &&
    memberId !== currentUserId &&
    !message.isTyping &&
    !isOptimisticMessage(message)
  );
}

/** Whether the person may report a Shared Template and block its owner. */
export function isReportableTemplate(
  card: { owner_id?: string | null },
  currentUserId: string | null | undefined,
): boolean {
  // Without the first check, a card that has no owner would count as another person's, since
  // undefined differs from the user's id.
  return Boolean(card.owner_id) && card.owner_id !== currentUserId;
}

export function isABlockedMember(sender: Sender, blockedIds: ReadonlySet<string>): boolean {
  const memberId = memberIdOf(sender);
  return memberId !== null && blockedIds.has(memberId);
}

/**
 * `blockedIds` holds people and `revealedIds` holds messages. Revealing one message therefore
 * leaves the same member's other messages hidden.
 */
export function isHiddenByBlock(
  message: Sender & Pick<Message, 'id'>,
  blockedIds: ReadonlySet<string>,
  revealedIds: ReadonlySet<string>,
): boolean {
  return isABlockedMember(message, blockedIds) && !revealedIds.has(message.id);
}

/** The preview of the last message in a list row. */
export function previewOf(
  conversation: Conversation,
  blockedIds: ReadonlySet<string>,
  maxLength: number,
): string {
  // If the row does not tell who sent the last message, no block can apply and the normal preview
  // is shown. The blocked line is not cut to `maxLength`.
  const sender = lastMessageSenderOf(conversation);
  return sender && isABlockedMember(sender, blockedIds)
    ? BLOCKED_LINE_WORDS
    : getLastMessagePreview(conversation, maxLength);
}

/**
 * An empty id becomes null too, so callers need to test only for null.
 */
function memberIdOf(sender: Sender): string | null {
  return senderKindOf(sender) === 'member' && sender.sender_id ? sender.sender_id : null;
}
