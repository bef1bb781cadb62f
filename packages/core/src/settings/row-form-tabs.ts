import { AGENT_PANES, MCP_SERVER_PANES, SKILL_PANES } from '../ai-agent/settings-panes';
import { settingsPath } from './settings-tabs';

/**
 * The tabs with lists whose rows open as a form with several panes. `list` is the name that the stores of these lists
 * use.
 */
export const ROW_FORM_PANES = {
  agent: { list: 'setting', panes: AGENT_PANES },
  skill: { list: 'skill', panes: SKILL_PANES },
  mcp: { list: 'mcp', panes: MCP_SERVER_PANES },
} as const;

export type RowFormTab = keyof typeof ROW_FORM_PANES;

export function isRowFormTab(word: string): word is RowFormTab {
  return Object.hasOwn(ROW_FORM_PANES, word);
}

export function settingsTabOfList(list: string): RowFormTab | null {
  return (
    (Object.keys(ROW_FORM_PANES) as RowFormTab[]).find((tab) => ROW_FORM_PANES[tab].list === list) ?? null
  );
}

export function settingsRowPath(tab: RowFormTab, rowId: string | null, pane?: string | null): string {
  return rowId ? `${settingsPath(tab)}/${rowId}/${pane ?? ROW_FORM_PANES[tab].panes[0]}` : settingsPath(tab);
}
