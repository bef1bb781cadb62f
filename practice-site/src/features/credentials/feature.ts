import { defineFeature } from '../../kit/feature';
import { credentialRights, type CredentialRow } from './credential-kind';

declare module '../../kit/feature' {
  interface SiteRows {
    credentials: CredentialRow;
  }
  interface SiteSeeds {
    credentials: true;
  }
}

export const SEEDED_CREDENTIALS = {
  /** 出版社 API, of 港邊書店. It opens the publisher's stock list on this site. */
  publisher: '9c4d0000-0000-4000-8000-000000000001',
  /** 店長信箱, of 港邊書店. */
  mail: '9c4d0000-0000-4000-8000-000000000002',
  /** 我的信箱: 林怡君's own, for her private workflows. */
  ownMail: '9c4d0000-0000-4000-8000-000000000003',
} as const;

const ID = SEEDED_CREDENTIALS;
const OF_SHOP = { ownerId: 'lin', projectId: 'harbour' };

const SEEDED: CredentialRow[] = [
  {
    ...OF_SHOP,
    id: ID.publisher,
    name: '出版社 API',
    type: 'headerAuth',
    data: { name: 'X-Shop-Key', value: 'practice-shop-key' },
  },
  { ...OF_SHOP, id: ID.mail, name: '店長信箱', type: 'mail', data: { password: 'practice' } },
  {
    ownerId: 'lin',
    projectId: null,
    id: ID.ownMail,
    name: '我的信箱',
    type: 'mail',
    data: { password: 'practice' },
  },
];

export default defineFeature({
  routes: credentialRights.routes,
  start: ({ services }) =>
    services.projectThings.offer(
      credentialRights.thingsOfProjects('憑證', ({ tables: { credentials } }, projectId) =>
        credentials.where({ projectId }).map(({ id }) => id),
      ),
    ),
  seeds: {
    credentials: {
      plant(site) {
        for (const row of SEEDED) {
          site.tables.credentials.put(row);
          const { projectId } = row;
          const kind = projectId === null ? 'private_workflows' : 'project_workflows';
          credentialRights.lists.set(site, row.id, [{ kind, id: projectId ?? 'private', words: ['view'] }]);
        }
      },
    },
  },
});
