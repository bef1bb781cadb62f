/*
 * Translates between addresses of the AI agent and the pages they stand for. Reading gives a page,
 * a redirect or `none`; tabs are checked against `AI_AGENT_TABS` and rows against `UUID_PATTERN`,
 * so an unknown word is not taken for an id. The helpers for lists and tabs work on pages instead,
 * and leave the rules for panes to `settings-panes`.
 */
import {
  defaultPaneOf,
  isPanedTab,
  isPaneOf,
  openedPane,
  type PanedTab,
  type PaneOf,
} from './settings-panes';

/** Lower case only, because addresses are case-sensitive. */
export const UUID_PATTERN = '[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}';

/** The part of an address that opens the form of a new row. */
export const NEW_ROW_WORD = 'new';

export const AI_AGENT_TABS = [
  { value: 'conversation', label: '對話', icon: 'chat-bubble' },
  { value: 'scheduled-work', label: '排程工作', icon: 'clock' },
] as const;

export type AiAgentAppTab = (typeof AI_AGENT_TABS)[number]['value'];

export const DEFAULT_AI_AGENT_TAB = 'conversation';

export type AiAgentPageTab = AiAgentAppTab | PanedTab;

export type AiAgentPage =
  | { tab: 'conversation'; rowId: string | null; pane: null }
  | { tab: 'scheduled-work'; rowId: string | null; isNew: boolean; pane: null }
  | { tab: PanedTab; rowId: string | null; pane: PaneOf<PanedTab> };

export type AiAgentAddress =
  | { kind: 'page'; page: AiAgentPage }
  | { kind: 'redirect'; to: string }
  | { kind: 'none' };

export function aiAgentPath(tab: AiAgentPageTab, rowId?: string | null, pane?: string | null): string {
  // An empty id counts as no row too. Without a row the pane is dropped, as it belongs to an open
  // row.
  if (!rowId) return `/ai-agent/${tab}`;
  const row = `/ai-agent/${tab}/${rowId}`;
  return isPanedTab(tab) ? `${row}/${pane ?? defaultPaneOf(tab)}` : row;
}

export function newScheduledWorkPath(): string {
  return aiAgentPath('scheduled-work', NEW_ROW_WORD);
}

/** `pathname` is the path alone, without query or hash. */
export function readAiAgentAddress(pathname: string): AiAgentAddress {
  if (!pathname.endsWith('/')) return readPlainPath(pathname);
  const plain = pathname.slice(0, -1);
  // Only one slash is forgiven: `/ai-agent//` still ends with one after the cut and is unknown.
  if (plain.endsWith('/')) return NONE;
  const address = readPlainPath(plain);
  // A redirect is passed on unchanged, so `/ai-agent/` leads straight to `/ai-agent/conversation`
  // and not first to `/ai-agent`.
  return address.kind === 'page' ? { kind: 'redirect', to: plain } : address;
}

export function isAiAgentTab(word: unknown): word is AiAgentAppTab {
  return AI_AGENT_TABS.some((tab) => tab.value === word);
}

/** The page of a settings list. Its address belongs to the settings, so `readAiAgentAddress` never returns it. */
export function pageOfList(tab: PanedTab, rowId: string | null, word?: unknown): AiAgentPage {
  return { tab, rowId, pane: openedPane(tab, rowId, word) };
}

export function rowOnTab(page: AiAgentPage, tab: AiAgentPageTab): string | null {
  return page.tab === tab ? page.rowId : null;
}

export function paneOnTab<Tab extends PanedTab>(page: AiAgentPage, tab: Tab): PaneOf<Tab> {
  const pane: unknown = page.tab === tab ? page.pane : null;
  return isPaneOf(tab, pane) ? pane : defaultPaneOf(tab);
}

const NONE: AiAgentAddress = { kind: 'none' };
const WHOLE_UUID = new RegExp(`^${UUID_PATTERN}$`);

function readPlainPath(path: string): AiAgentAddress {
  // The slash at the start gives an empty first part: `/ai-agent/conversation` is split into an
  // empty string, `ai-agent` and `conversation`, and `row` is undefined.
  const [before, app, tab, row, ...more] = path.split('/');
  if (before !== '' || app !== 'ai-agent' || more.length > 0) return NONE;
  if (tab === undefined) return { kind: 'redirect', to: aiAgentPath(DEFAULT_AI_AGENT_TAB) };
  if (!isAiAgentTab(tab)) {
    // An id without a tab is taken for a conversation, but only if nothing follows it.
    const isBareConversation = WHOLE_UUID.test(tab) && row === undefined;
    return isBareConversation ? { kind: 'redirect', to: aiAgentPath('conversation', tab) } : NONE;
  }

  const isNew = tab === 'scheduled-work' && row === NEW_ROW_WORD;
  // `new` is accepted on `scheduled-work` alone; on `conversation` it fails the pattern like any
  // other word.
  if (row !== undefined && !isNew && !WHOLE_UUID.test(row)) return NONE;
  const rowId = isNew ? null : (row ?? null);
  return {
    kind: 'page',
    page: tab === 'conversation' ? { tab, rowId, pane: null } : { tab, rowId, isNew, pane: null },
  };
}
