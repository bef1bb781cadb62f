import type { StartUpData } from '@velmora/core/web/start-up/start-up-data';

/** The site's data at the start for a person with one project, whose email and phone are verified. */
export function startUpData(changes: Partial<StartUpData> = {}): StartUpData {
  return {
    currentUser: { id: 'user-1', name: '林雨晴', isSuperAdmin: false },
    capabilities: [],
    projects: [{ id: 'project-1', name: '門市營運' }],
    currentProjectId: 'project-1',
    broadcast: {
      key: 'key',
      wsHost: 'localhost',
      wsPort: 1,
      forceTLS: false,
      authEndpoint: '/broadcasting/auth',
    },
    belongsToAProject: true,
    emailVerified: true,
    phoneVerificationRequired: false,
    features: [],
    pictureAddresses: [],
    siteUrl: null,
    cloudEnvironments: false,
    ...changes,
  };
}
