/*
 * Decides what the header of a chat shows: title, Agent name, avatar and platform. Each of these
 * comes from its own function, which takes the same `HeaderSubject` and reads only the fields it
 * needs. An unsaved AI draft is checked before the conversation's type, so a conversation given
 * along with it doesn't change the kind of header.
 */
import { boundAgentId, getAgentDisplayName, type NamedAgent } from '../chat-agents';
import type { Conversation } from '../conversation';
import { getExternalChannelName, getPlatformColorClass, getPlatformLabel } from '../customer';
import { getConversationTypeIcon, getDisplayTitle, type ConversationTypeIcon } from '../display-title';
import { getGroupAvatarParticipants, getOtherParticipant, isOneOnOneInternal } from '../participants';

export const CHAT_HEADER_ACTION_WORDS = {
  share: '分享對話',
  search: '搜尋訊息',
  star: '加上星號',
  unstar: '移除星號',
  archive: '封存對話',
  unarchive: '取消封存',
};

const DRAFT_TITLE = '新對話';

export interface HeaderSubject {
  conversation: Conversation | null | undefined;
  /** True while an AI conversation is shown that has not been saved yet. */
  isDraftAi: boolean;
  /** The id of the Agent that is picked for the new conversation. */
  selectedAgent?: string | null;
  agents: readonly NamedAgent[];
  currentUserId: string | null | undefined;
}

interface HeaderPerson {
  name: string | null;
  avatarUrl: string | null;
}

export type HeaderTone = 'ai' | 'internal';

/**
 * The `kind` tells which other fields exist. "none" stands for no avatar at all, while "type" is
 * an icon for the kind of conversation.
 */
export type HeaderAvatar =
  | { kind: 'person'; person: HeaderPerson }
  | { kind: 'group'; participants: HeaderPerson[] }
  | { kind: 'type'; icon: ConversationTypeIcon; tone: HeaderTone | null }
  | { kind: 'none' };

export interface HeaderPlatform {
  label: string;
  colorClass: string;
  channelName: string;
}

export function headerTitleOf({ conversation, isDraftAi, agents, currentUserId }: HeaderSubject): string {
  return isDraftAi ? DRAFT_TITLE : getDisplayTitle(conversation, agents, currentUserId);
}

export function headerAgentNameOf({
  conversation,
  isDraftAi,
  selectedAgent,
  agents,
}: HeaderSubject): string | null {
  // Only a draft or a saved AI conversation has an Agent name here. A missing conversation without
  // a draft also gives null.
  if (!isDraftAi && conversation?.type !== 'ai') return null;
  const agentId = boundAgentId({
    isDraftAIConversation: isDraftAi,
    selectedAgent,
    activeConversation: conversation,
  });
  return getAgentDisplayName(agentId, agents);
}

export function headerAvatarOf({ conversation, isDraftAi, currentUserId }: HeaderSubject): HeaderAvatar {
  if (isDraftAi) return { kind: 'type', icon: 'ai', tone: 'ai' };
  // For a customer, the icon of the platform is shown after the title instead.
  if (!conversation || conversation.type === 'external') return { kind: 'none' };

  // Both branches can fall through: if the other person isn't found, or a group has no
  // participants to show, the type icon below is used, with the tone "internal".
  if (isOneOnOneInternal(conversation)) {
    const person = getOtherParticipant(conversation, currentUserId);
    if (person) return { kind: 'person', person };
  } else if (conversation.type === 'internal') {
    const participants = getGroupAvatarParticipants(conversation, currentUserId);
    if (participants.length > 0) return { kind: 'group', participants };
  }
  return { kind: 'type', icon: getConversationTypeIcon(conversation), tone: toneOf(conversation) };
}

/**
 * The counterpart of `headerAvatarOf`, which gives "none" for a customer chat. A channel without a
 * name becomes an empty string, so `channelName` is never null.
 */
export function headerPlatformOf({ conversation, isDraftAi }: HeaderSubject): HeaderPlatform | null {
  if (isDraftAi || conversation?.type !== 'external') return null;
  return {
    label: getPlatformLabel(conversation.external_platform),
    colorClass: getPlatformColorClass(conversation.external_platform),
    channelName: getExternalChannelName(conversation) ?? '',
  };
}

/**
 * The check narrows `type` to the two values that are also tones. Other types get null.
 */
function toneOf({ type }: Conversation): HeaderTone | null {
  return type === 'ai' || type === 'internal' ? type : null;
}
