/*
 * Chooses by the address between the project list and a single project, both inside one
 * `AccessRenewalScope`. Each part is loaded on demand.
 */
import { PANEL_TITLE_CLASS } from '@velmora/core/layout/tab-rail-look';
import { readSettingsAddress } from '@velmora/core/settings/settings-address';
import { settingsTabLabel } from '@velmora/core/settings/settings-tabs';
import { AccessRenewalScope } from '@velmora/hooks/settings/project/access-renewal-scope';
import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';
import { useLocation } from 'react-router';

/**
 * The import sits inside the function, so the code is fetched only when the part is needed.
 */
const ProjectList = lazyPart(async () => (await import('./list/project-list')).ProjectList);
const ProjectDetail = lazyPart(async () => (await import('./detail/project-detail')).ProjectDetail);

/** The 專案 tab: the list of the person's projects, or the project in the address. */
export function ProjectsTab() {
  // The project's id is also the `key` below, so moving to another project mounts a new detail and
  // carries no state over.
  const address = readSettingsAddress(useLocation().pathname);
  return (
    <AccessRenewalScope>
      {address.kind === 'project' ? (
        <ProjectDetail
          key={address.projectId}
          projectId={address.projectId}
          projectTab={address.projectTab}
        />
      ) : (
        <>
          <h1 className={PANEL_TITLE_CLASS}>{settingsTabLabel('projects')}</h1>
          <ProjectList />
        </>
      )}
    </AccessRenewalScope>
  );
}
