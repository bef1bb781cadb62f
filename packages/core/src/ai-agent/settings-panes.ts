export const AGENT_PANES = ['basic', 'model', 'tool', 'skill', 'knowledge', 'permission'] as const;
export const SKILL_PANES = ['basic', 'permission'] as const;
export const MCP_SERVER_PANES = ['basic', 'permission'] as const;

/**
 * The settings lists whose rows open as a form with several panes. The panes are in the order of the form's navigation.
 */
export const PANES_BY_TAB = { setting: AGENT_PANES, skill: SKILL_PANES, mcp: MCP_SERVER_PANES } as const;

export type PanedTab = keyof typeof PANES_BY_TAB;
export type PaneOf<Tab extends PanedTab> = (typeof PANES_BY_TAB)[Tab][number];

export function isPanedTab(tab: string): tab is PanedTab {
  return Object.hasOwn(PANES_BY_TAB, tab);
}

export function isPaneOf<Tab extends PanedTab>(tab: Tab, word: unknown): word is PaneOf<Tab> {
  return PANES_BY_TAB[tab].some((pane) => pane === word);
}

export function defaultPaneOf<Tab extends PanedTab>(tab: Tab): PaneOf<Tab> {
  return PANES_BY_TAB[tab][0];
}

/** Only an open row has panes. Without one, the pane in the address is ignored. */
export function openedPane<Tab extends PanedTab>(tab: Tab, rowId: string | null, word: unknown): PaneOf<Tab> {
  return rowId && isPaneOf(tab, word) ? word : defaultPaneOf(tab);
}
