import { UUID_PATTERN } from '../../ai-agent/ai-agent-address';
import type { ConversationType } from '../conversation';
import { isHumanConversationType, type HumanConversationType } from '../list/conversation-list';

/** Each type of conversation has a tab of the same name. */
export type ConversationTab = HumanConversationType;

export const CONVERSATION_TABS = [
  { value: 'internal', label: '內部', icon: 'internal' },
  { value: 'external', label: '客戶', icon: 'external' },
] as const;

export const isConversationTab = isHumanConversationType;

/** An id from the address becomes part of request paths, so only a complete UUID is accepted. */
export const CONVERSATION_ID = new RegExp(`^${UUID_PATTERN}$`);

export interface ConversationPage {
  tab: ConversationTab;
  conversationId: string | null;
}

export type ConversationAddress =
  | { kind: 'none' }
  | { kind: 'page'; page: ConversationPage }
  /** `bare` is true for `/conversation` alone. */
  | { kind: 'redirect'; to: string; bare: boolean };

/** The shell redirects the address of an `ai` conversation to the AI Agent app. */
export function conversationPath(tab: ConversationType, conversationId?: string | null): string {
  return conversationId ? `/conversation/${tab}/${conversationId}` : `/conversation/${tab}`;
}

export function readConversationAddress(pathname: string): ConversationAddress {
  const plain = pathname.replace(/\/+$/, '');
  const address = readPlainPath(plain);
  return address.kind === 'page' && plain !== pathname
    ? { kind: 'redirect', to: plain, bare: false }
    : address;
}

export function conversationPageAt(pathname: string): ConversationPage | null {
  const address = readConversationAddress(pathname);
  return address.kind === 'page' ? address.page : null;
}

/** Reads a path that has no trailing slash. */
export function readPlainPath(path: string): ConversationAddress {
  const [before, app, tab, id, ...more] = path.split('/');
  if (before !== '' || app !== 'conversation') return { kind: 'none' };
  if (!isConversationTab(tab) || more.length > 0 || (id !== undefined && !CONVERSATION_ID.test(id)))
    return { kind: 'redirect', to: conversationPath('internal'), bare: tab === undefined };
  return { kind: 'page', page: { tab, conversationId: id ?? null } };
}
