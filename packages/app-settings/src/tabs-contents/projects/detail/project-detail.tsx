/*
 * This shows one project: its name in the crumbs and, depending on how the read of its profile
 * went, a skeleton, a failed read or the tabs. The address decides which tab is open, so picking a
 * tab only asks for a new address and the panel follows from the new prop. If the project turns
 * out to be gone, either this component or the open tab calls the same function to return to the
 * list.
 */
import { useAddressWriter } from '@velmora/app-shared/address/use-address-writer';
import { useAskThenGo } from '@velmora/app-shared/address/use-ask-then-go';
import { readOf } from '@velmora/core/async/read';
import { projectDetailBody } from '@velmora/core/settings/project/profile/project-gone';
import {
  PROJECT_TABS,
  projectDetailPath,
  type ProjectTab,
  settingsPath,
} from '@velmora/core/settings/settings-tabs';
import { useProjectProfile } from '@velmora/hooks/settings/project/profile/profile-query';
import { useProjectGone } from '@velmora/hooks/settings/project/profile/use-project-gone';
import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { Skeleton } from '@velmora/ui/status/skeleton';
import { TabRail, TabRailPanel } from '@velmora/ui/tabs/tab-rail';
import type { ComponentType } from 'react';
import { PanelCrumbs } from '../../../frame/panel-crumbs';
import type { ProjectTabProps } from './project-tab-props';

export function ProjectDetail({ projectId, projectTab }: { projectId: string; projectTab: ProjectTab }) {
  const address = useAddressWriter();
  const askThenGo = useAskThenGo();
  const profile = useProjectProfile(projectId);
  // One value selects the body, so the skeleton, the failure and the tabs can never be shown
  // together.
  const body = projectDetailBody(profile);
  // This replaces the project's address, so that Back does not lead to a project without access.
  const toList = () => {
    // The test is on the start of the address, so it holds for every tab of this project. If the
    // person has already gone elsewhere, a late answer must not pull them back to the list.
    const isHere = address.shownPath().startsWith(`${settingsPath('projects')}/${projectId}`);
    if (isHere) address.write(settingsPath('projects'), { replace: true });
  };
  // The profile is watched here as well as in the tabs, because no tab is shown while the profile
  // is loading or has failed.
  useProjectGone(profile, toList);

  return (
    <div className="max-w-160 space-y-3">
      <PanelCrumbs tab="projects" view={profile.data?.name} />
      {body === 'loading' && <Skeleton rows={2} className="pt-3" />}
      {body === 'failed' && <ReadFailed read={readOf(profile, '載入專案失敗')} />}
      {body === 'tabs' && (
        <TabRail
          value={projectTab}
          onValueChange={(picked) => void askThenGo(projectDetailPath(projectId, picked))}
          tabs={PROJECT_TABS}
          label="專案頁籤"
          testPrefix="project-tab"
        >
          <TabRailPanel value={projectTab}>
            <div className="pt-6">
              <ProjectTabSlot tab={projectTab} projectId={projectId} onGone={toList} />
            </div>
          </TabRailPanel>
        </TabRail>
      )}
    </div>
  );
}

/**
 * The panels are created once for the module. Creating them during a render would give React a new
 * component type each time, and the open tab would lose its state. Each import stands inside a
 * function, so loading this module does not load the tabs.
 */
const PROJECT_TAB_PANELS: Partial<Record<ProjectTab, ComponentType<ProjectTabProps>>> = {
  profile: lazyPart(async () => (await import('../profile/profile-tab')).ProfileTab),
  members: lazyPart(async () => (await import('../members/members-tab')).MembersTab),
  roles: lazyPart(async () => (await import('../roles/role-tab')).RoleTab),
  'ai-agent': lazyPart(async () => (await import('../ai-agent/ai-agent-tab')).AiAgentTab),
};

export function ProjectTabSlot({ tab, ...props }: ProjectTabProps & { tab: ProjectTab }) {
  const Panel = PROJECT_TAB_PANELS[tab];
  // The map is partial, so a tab without an entry shows nothing.
  return Panel ? <Panel {...props} /> : null;
}
