import { firstCharacterOf } from '../text/cut-text';
import { boundAgentId, getAgentDisplayName, type SenderContext } from './chat-agents';
import type { Conversation } from './conversation';
import { customerAvatarUrl, customerDisplayName } from './customer';
import type { Message } from './message';
import { senderKindOf } from './sender-types';

export const SYSTEM_SENDER_NAME = '系統';

type Sent = Pick<Message, 'sender_type' | 'sender' | 'metadata'>;

export function getSenderName(message: Sent, context: SenderContext): string {
  switch (senderKindOf(message)) {
    case 'system':
      return SYSTEM_SENDER_NAME;
    case 'platform':
      return customerDisplayName(context.activeConversation);
    case 'ai':
      return getAgentDisplayName(boundAgentId(context), context.agents);
    case 'workflow':
      return workflowSenderName(message);
    case 'member':
      return message.sender?.name || '未知';
  }
}

export const workflowSenderName = ({ sender }: Pick<Message, 'sender'>): string => sender?.name || '工作流程';

/** Only customers and members have pictures. The other kinds of sender have icons. */
export function getSenderAvatarUrl(
  message: Sent,
  conversation: Conversation | null | undefined,
): string | null {
  const kind = senderKindOf(message);
  if (kind === 'platform') return customerAvatarUrl(conversation);
  return kind === 'member' ? (message.sender?.avatarUrl ?? null) : null;
}

/** The first character of each of the first two words: "AL" for Ada Lin, "王" for 王小明. */
export function getInitials(name: string): string {
  return name.trim().split(/\s+/, 2).map(firstCharacterOf).join('').toUpperCase() || '?';
}
