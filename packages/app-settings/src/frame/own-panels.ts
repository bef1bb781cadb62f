import type { SettingsTab } from '@velmora/core/settings/settings-tabs';
import type { ComponentType } from 'react';
import { lazyPanel } from './lazy-panel';

export interface OwnPanel {
  component: ComponentType;
  /** The panel takes the whole main area, without a heading, and scrolls its own parts. */
  fillsMain?: boolean;
  ownHeading?: boolean;
}

export const OWN_PANELS: Partial<Record<SettingsTab, OwnPanel>> = {
  preferences: {
    component: lazyPanel(
      async () => (await import('../tabs-contents/preferences/preferences-tab')).PreferencesTab,
    ),
  },
  voice: { component: lazyPanel(async () => (await import('../tabs-contents/voice-tab')).VoiceTab) },
  agent: {
    component: lazyPanel(
      async () => (await import('../ai-agent-lists/agents/agent-settings-tab')).AgentSettingsTab,
    ),
    fillsMain: true,
  },
  skill: {
    component: lazyPanel(async () => (await import('../ai-agent-lists/skills/skill-settings-tab')).SkillSettingsTab),
    fillsMain: true,
  },
  mcp: {
    component: lazyPanel(
      async () =>
        (await import('../ai-agent-lists/mcp-servers/mcp-server-settings-tab')).McpServerSettingsTab,
    ),
    fillsMain: true,
  },
  'coding-environment': {
    component: lazyPanel(
      async () => (await import('../tabs-contents/environments/environments-tab')).EnvironmentsTab,
    ),
  },
  coding: { component: lazyPanel(async () => (await import('../tabs-contents/coding-tab')).CodingTab) },
  browser: { component: lazyPanel(async () => (await import('../tabs-contents/browser-tab')).BrowserTab) },
  memory: {
    component: lazyPanel(async () => (await import('../tabs-contents/memory/memory-tab')).MemoryTab),
  },
};
