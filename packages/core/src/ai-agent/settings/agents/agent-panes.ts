/*
 * Gives each pane of the agent form its label and icon, and looks up the number that stands beside
 * it. The caller counts the draft and hands the numbers in, so nothing here reads the form.
 */
import type { PaneOf } from '../../settings-panes';
import { KNOWLEDGE_PANE_TITLE } from '../knowledge/knowledge-words';
import { COMMON_PANE_TABS, type PaneTab } from '../lists/rail-tabs';
import { SKILL_PANE_TITLE } from './skill-picks';

export type AgentPane = PaneOf<'setting'>;

/** Counted in the draft, so that a number changes before the save. */
export interface AgentPaneCounts {
  tools: number;
  skills: number;
  knowledge: number;
}

export const AGENT_PANE_TABS: Record<AgentPane, PaneTab> = {
  ...COMMON_PANE_TABS,
  model: { label: '模型', icon: 'sparkles' },
  tool: { label: '工具', icon: 'workflow' },
  skill: { label: SKILL_PANE_TITLE, icon: 'code' },
  knowledge: { label: KNOWLEDGE_PANE_TITLE, icon: 'document' },
};

/**
 * A pane that is missing here has no list to count, and gets null.
 */
const COUNTED: Partial<Record<AgentPane, keyof AgentPaneCounts>> = {
  tool: 'tools',
  skill: 'skills',
  knowledge: 'knowledge',
};

export function agentPaneCount(pane: AgentPane, counts: AgentPaneCounts): number | null {
  const counted = COUNTED[pane];
  // Tests the key, not the number, so `tools: 0` gives 0 and not null.
  return counted ? counts[counted] : null;
}
