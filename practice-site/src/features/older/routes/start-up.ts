/*
 * Answers a client's start-up request with one body that holds the person, their projects and
 * rights, and the details of the live connection. startUpOf builds it from the person's row, the
 * memberships and the site's address.
 */
import type { Site } from '../../../kit/site';
import type { Route } from '../route';
import type { PersonRow } from '../../../shared/people';

export const startUpRoutes: Route[] = [
  {
    method: 'GET',
    path: '/workspace/api/start-up',
    answer: ({ person }, site) => ({ body: startUpOf(person, site) }),
  },
];


function startUpOf(person: PersonRow, site: Site) {
  // The `!` relies on every membership pointing to a stored project; a missing one would throw
  // when its id and name are read.
  const projects = site.tables.projectMembers
    .where({ personId: person.id })
    .map((member) => site.tables.projects.get(member.projectId)!)
    .map(({ id, name }) => ({ id, name }));
  return {
    currentUser: {
      id: person.id,
      name: person.name,
      isSuperAdmin: person.isSuperAdmin,
      avatarUrl: person.picture ? `${site.address}/media/${person.picture}` : '',
      isImpersonating: false,
      levelLabel: person.levelLabel,
      levelIsPaid: person.levelIsPaid,
    },
    capabilities: person.capabilities,
    projects,
    currentProjectId: person.currentProjectId,
    belongsToAProject: projects.length > 0,
    broadcast: {
      key: site.live.key,
      wsHost: '127.0.0.1',
      wsPort: Number(new URL(site.address).port),
      forceTLS: false,
      authEndpoint: '/broadcasting/auth',
    },
    emailVerified: person.emailVerified,
    phoneVerificationRequired: person.phoneVerificationRequired,
    features: person.features,
    pictureAddresses: [`${site.address}/media/`],
    siteUrl: site.address,
    cloudEnvironments: false,
  };
}
