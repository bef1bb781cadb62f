/*
 * Builds the paths of the coding pages and reads a path back into the page it names. Any path that
 * matches none of them becomes a redirect to the start.
 */
import { UUID_PATTERN } from '../ai-agent/ai-agent-address';

export const CODING_PATH = '/coding';

export type CodingPage =
  | { view: 'none' }
  | { view: 'conversation'; conversationId: string }
  | { view: 'draft'; environmentId: string };

export type CodingAddress = { kind: 'page'; page: CodingPage } | { kind: 'redirect'; to: string };

export function codingConversationPath(conversationId: string): string {
  return `${CODING_PATH}/conversation/${conversationId}`;
}

export function codingDraftPath(environmentId: string): string {
  return `${CODING_PATH}/new/${environmentId}`;
}

/**
 * The path builders also produce the patterns, so both directions stay in step. The outer brackets
 * make the whole id group 1, and the anchors rule out longer paths.
 */
const CONVERSATION_ADDRESS = new RegExp(`^${codingConversationPath(`(${UUID_PATTERN})`)}$`);
const DRAFT_ADDRESS = new RegExp(`^${codingDraftPath(`(${UUID_PATTERN})`)}$`);

export function readCodingAddress(pathname: string): CodingAddress {
  if (pathname === CODING_PATH) return { kind: 'page', page: { view: 'none' } };

  const conversationId = CONVERSATION_ADDRESS.exec(pathname)?.[1];
  if (conversationId) return { kind: 'page', page: { view: 'conversation', conversationId } };

  const environmentId = DRAFT_ADDRESS.exec(pathname)?.[1];
  if (environmentId) return { kind: 'page', page: { view: 'draft', environmentId } };

  return { kind: 'redirect', to: CODING_PATH };
}
