import { UUID_PATTERN } from '../../ai-agent/ai-agent-address';
import type { ConversationType } from '../conversation';
import { isHumanConversationType, type HumanConversationType } from '../list/conversation-list';

/** A conversation's type is also the tab that lists it. */
export type ConversationTab = HumanConversationType;

export const CONVERSATION_TABS = [
  { value: 'internal', label: '內部', icon: 'internal' },
  { value: 'external', label: '客戶', icon: 'external' },
] as const;

export const isConversationTab = isHumanConversationType;

/** An id from the address goes into request paths, so nothing but a whole UUID counts. */
export const CONVERSATION_ID = new RegExp(`^${UUID_PATTERN}$`);

export interface ConversationPage {
  tab: ConversationTab;
  conversationId: string | null;
}

export type ConversationAddress =
  | { kind: 'none' }
  | { kind: 'page'; page: ConversationPage }
  | { kind: 'redirect'; to: string; bare: boolean };

/** The shell sends the address of an `ai` conversation on to the AI Agent. */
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
