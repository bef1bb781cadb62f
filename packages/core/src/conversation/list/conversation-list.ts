/*
 * Decides which conversations a tab shows and in what order. The constant arrays are the source of
 * the types and of the runtime check, so a new entry widens them together. A row must match the
 * tab, the status and the manager filter before it is sorted.
 */
import { noneWords, type NoneWords } from '../../async/read';
import type { Conversation } from '../conversation';
import { conversationSortComparator } from './conversation-order';
import { matchesManagerFilter, type ManagerFilter } from './customer-managers';

/** The types that the conversation app lists, each on a tab of its own. */
export const HUMAN_CONVERSATION_TYPES = ['internal', 'external'] as const;
export type HumanConversationType = (typeof HUMAN_CONVERSATION_TYPES)[number];

export const CONVERSATION_STATUSES = [
  { value: 'active', label: '未封存' },
  { value: 'archived', label: '已封存' },
] as const;
export type ConversationStatus = (typeof CONVERSATION_STATUSES)[number]['value'];

export function isHumanConversationType(value: unknown): value is HumanConversationType {
  return HUMAN_CONVERSATION_TYPES.some((type) => type === value);
}

/**
 * Archived is the only stored flag. Whatever is not archived counts as active, so each
 * conversation has exactly one status.
 */
export function conversationStatusOf(conversation: Pick<Conversation, 'is_archived'>): ConversationStatus {
  return conversation.is_archived ? 'archived' : 'active';
}

export interface TabFilter {
  tab: HumanConversationType;
  status: ConversationStatus;
  managerFilter: ManagerFilter;
}

export function conversationsOnTab(
  conversations: readonly Conversation[],
  { tab, status, managerFilter }: TabFilter,
): Conversation[] {
  // `filter` returns a new array, so the in-place `sort` does not reorder the caller's list.
  return conversations
    .filter(
      (conversation) =>
        conversation.type === tab &&
        conversationStatusOf(conversation) === status &&
        matchesManagerFilter(conversation, managerFilter),
    )
    .sort(conversationSortComparator);
}

/**
 * An empty search means that there is nothing to list yet. Any other text, even a space, gives the
 * words for no match.
 */
export const emptyListWords = (search: string): NoneWords =>
  search === '' ? noneWords('尚無對話，點擊下方按鈕開始新對話') : noneWords('沒有符合條件的對話');
