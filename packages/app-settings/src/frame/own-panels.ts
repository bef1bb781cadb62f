/*
 * Maps settings tabs to the panels that the settings page puts in its main area. Each component
 * comes from `lazyPart` with a function that imports the module of the tab, so no tab's code is
 * imported statically here. The settings page looks here first, then among the panels provided
 * through the context, and shows a short text if neither has the tab. The table is built once,
 * when the module loads, so each component stays the same between renders; one made during a
 * render would be a new type for React, which would mount the panel again and lose its state.
 */
import type { SettingsTab } from '@velmora/core/settings/settings-tabs';
import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';
import type { ComponentType } from 'react';

/**
 * The two flags choose the layout around the panel, and leaving both out gives a scrolling page
 * with the tab's name above. The settings page tests `fillsMain` first, so `ownHeading` matters
 * only without it.
 */
export interface OwnPanel {
  /**
   * Rendered without props, so a panel has to get its data from hooks or contexts.
   */
  component: ComponentType;
  /** If true, the panel fills the whole main area without a visible heading, and has its own scrolling parts. */
  fillsMain?: boolean;
  /** If true, the panel has its own heading, and the page shows none above it. */
  ownHeading?: boolean;
}

/** The tabs that this app implements itself. Those of other apps come from `SettingsPanelsContext`. */
export const OWN_PANELS: Partial<Record<SettingsTab, OwnPanel>> = {
  preferences: {
    component: lazyPart(
      async () => (await import('../tabs-contents/preferences/preferences-tab')).PreferencesTab,
    ),
  },
  voice: { component: lazyPart(async () => (await import('../tabs-contents/voice-tab')).VoiceTab) },
  projects: {
    component: lazyPart(async () => (await import('../tabs-contents/projects/projects-tab')).ProjectsTab),
    ownHeading: true,
  },
  usage: { component: lazyPart(async () => (await import('../tabs-contents/usage/usage-tab')).UsageTab) },
  'api-access': {
    component: lazyPart(
      async () => (await import('../tabs-contents/api-access/api-access-tab')).ApiAccessTab,
    ),
  },
  agent: {
    component: lazyPart(async () => (await import('../ai-agent/agents/agent-settings-tab')).AgentSettingsTab),
    fillsMain: true,
  },
  skill: {
    component: lazyPart(async () => (await import('../ai-agent/skills/skill-settings-tab')).SkillSettingsTab),
    fillsMain: true,
  },
  mcp: {
    component: lazyPart(
      async () => (await import('../ai-agent/mcp-servers/mcp-server-settings-tab')).McpServerSettingsTab,
    ),
    fillsMain: true,
  },
  'coding-environment': {
    component: lazyPart(
      async () => (await import('../tabs-contents/environments/environments-tab')).EnvironmentsTab,
    ),
  },
  coding: { component: lazyPart(async () => (await import('../tabs-contents/coding-tab')).CodingTab) },
  variables: {
    component: lazyPart(async () => (await import('../tabs-contents/variables/variables-tab')).VariablesTab),
  },
  'chat-channels': {
    component: lazyPart(
      async () => (await import('../tabs-contents/chat-channels/chat-channels-tab')).ChatChannelsTab,
    ),
  },
  tables: {
    component: lazyPart(async () => (await import('../tabs-contents/tables/tables-tab')).TablesTab),
  },
  calendar: {
    component: lazyPart(async () => (await import('../tabs-contents/calendar-tab')).CalendarTab),
  },
  credentials: {
    component: lazyPart(
      async () => (await import('../tabs-contents/credentials/credentials-tab')).CredentialsTab,
    ),
  },
  browser: { component: lazyPart(async () => (await import('../tabs-contents/browser-tab')).BrowserTab) },
  memory: {
    component: lazyPart(async () => (await import('../tabs-contents/memory/memory-tab')).MemoryTab),
  },
};
