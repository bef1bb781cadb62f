/*
 * A tab's name is looked up in a map of panels that are imported on demand, and the panel found
 * receives the project's id and the onGone callback unchanged.
 */
import type { ProjectTab } from '@velmora/core/settings/settings-tabs';
import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';
import type { ComponentType } from 'react';
import type { ProjectTabProps } from './project-tab-props';

/**
 * The map stays outside the component so that each panel keeps its identity between renders.
 */
const PROJECT_TAB_PANELS: Partial<Record<ProjectTab, ComponentType<ProjectTabProps>>> = {
  profile: lazyPart(async () => (await import('../profile/profile-tab')).ProfileTab),
  members: lazyPart(async () => (await import('../members/members-tab')).MembersTab),
  roles: lazyPart(async () => (await import('../roles/role-tab')).RoleTab),
  'ai-agent': lazyPart(async () => (await import('../ai-agent/ai-agent-tab')).AiAgentTab),
};

export function ProjectTabSlot({ tab, ...props }: ProjectTabProps & { tab: ProjectTab }) {
  const Panel = PROJECT_TAB_PANELS[tab];
  return Panel ? <Panel {...props} /> : null;
}
