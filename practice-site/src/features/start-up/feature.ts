/*
 * Answers the start-up request with one object about the person, their projects and the site
 * itself. `startUpOf` gathers it from the stored rows and the address of the running site, and
 * stores nothing.
 */
import { authorizeChannelEndpoint } from '@velmora/core/web/collab/channel-authorization';
import { startUpDataEndpoint } from '@velmora/core/web/start-up/start-up-data';
import { defineFeature } from '../../kit/feature';
import { serve, type ReplyOf } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { avatarUrlOf, type PersonRow } from '../../shared/people';

export default defineFeature({
  routes: [serve(startUpDataEndpoint, ({ person }, site) => startUpOf(person, site))],
});

function startUpOf(person: PersonRow, site: Site): ReplyOf<typeof startUpDataEndpoint> {
  // Each membership must name a project that exists, or taking `id` and `name` from it throws.
  const projects = site.tables.projectMembers
    .where({ personId: person.id })
    .map((member) => site.tables.projects.get(member.projectId)!)
    .map(({ id, name }) => ({ id, name }));
  // The live connection uses the port of the site's own address. That address must spell out its
  // port: for a default one `URL.port` is empty, and `Number` would make it 0.
  return {
    currentUser: {
      id: person.id,
      name: person.name,
      isSuperAdmin: person.isSuperAdmin,
      avatarUrl: avatarUrlOf(site, person) ?? '',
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
      authEndpoint: authorizeChannelEndpoint.path,
    },
    emailVerified: person.emailVerified,
    phoneVerificationRequired: person.phoneVerificationRequired,
    features: person.features,
    pictureAddresses: [`${site.address}/media/`],
    siteUrl: site.address,
    cloudEnvironments: true,
  };
}
