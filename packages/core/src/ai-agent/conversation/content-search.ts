import type { Conversation } from '../../conversation/conversation';
import { NEEDS_CONNECTION_TO_VIEW_WORDS } from '../../platform/offline-words';
import { NEEDS_CONNECTION, type NeedsConnection } from '../needs-connection';

// The list matches titles on the device. The content search asks the site for conversations whose messages contain the
// words.

export const CONTENT_PART_TITLE = '對話內容';

export interface ContentHit {
  conversation: Conversation;
  /** The newest message that contains the words. */
  message: { id: string; created_at: string | null; excerpt: string };
}

export interface ContentSearchPage {
  hits: ContentHit[];
  /** Counted from 1. */
  page: number;
  hasMore: boolean;
}

type Unanswered = 'failed' | NeedsConnection;
export type ContentSearchState = 'idle' | 'searching' | 'answered' | Unanswered;
export type NextPageState = 'idle' | 'loading' | Unanswered;

export type ContentSearchResult = ContentSearchPage & { more: NextPageState };

export const NO_HITS: ContentSearchResult = { hits: [], page: 0, hasMore: false, more: 'idle' };

export function contentSearchWords(search: string): string | null {
  return search.trim() || null;
}

export function isUnanswered(state: ContentSearchState | NextPageState): state is Unanswered {
  return state === 'failed' || state === NEEDS_CONNECTION;
}

export function firstPageResult(
  answer: ContentSearchPage | NeedsConnection | null,
): ContentSearchResult & { state: ContentSearchState } {
  if (answer === null) return { ...NO_HITS, state: 'failed' };
  if (answer === NEEDS_CONNECTION) return { ...NO_HITS, state: NEEDS_CONNECTION };
  return { ...NO_HITS, ...answer, state: 'answered' };
}

/** If the page could not be read, only `more` changes, so that the same page is offered again. */
export function nextPageResult(
  shown: readonly ContentHit[],
  answer: ContentSearchPage | NeedsConnection | null,
): ContentSearchResult | { more: Unanswered } {
  if (answer === null) return { more: 'failed' };
  if (answer === NEEDS_CONNECTION) return { more: NEEDS_CONNECTION };
  // A conversation that got a new message between two reads may be on both pages.
  const shownConversations = shown.map((hit) => hit.conversation);
  return { ...answer, hits: [...shown, ...contentHitsToShow(answer.hits, shownConversations)], more: 'idle' };
}

export function contentHitsToShow(
  hits: readonly ContentHit[],
  listed: readonly { id: string }[],
): ContentHit[] {
  const ids = new Set(listed.map((conversation) => conversation.id));
  return hits.filter((hit) => !ids.has(hit.conversation.id));
}

export function contentHitConversation(
  hit: ContentHit,
  conversations: readonly Conversation[],
): Conversation {
  return conversations.find((each) => each.id === hit.conversation.id) ?? hit.conversation;
}

/** Whether to say that nothing matches. Not while the search at the site may still find something. */
export function showsNoMatchWords(
  search: string,
  listed: readonly unknown[],
  { state, hits, hasMore }: { state: ContentSearchState; hits: readonly ContentHit[]; hasMore: boolean },
): boolean {
  if (listed.length > 0) return false;
  if (state === 'idle' || contentSearchWords(search) === null) return true;
  return state === 'answered' && hits.length === 0 && !hasMore;
}

export function unansweredSearchWords(state: ContentSearchState | NextPageState): string | null {
  if (state === 'failed') return '無法搜尋對話內容，請稍後再試';
  return state === NEEDS_CONNECTION ? NEEDS_CONNECTION_TO_VIEW_WORDS : null;
}

/** The words that are highlighted in an excerpt. */
export function excerptMarkWords(words: string | null): string {
  return words?.trim() ?? '';
}
