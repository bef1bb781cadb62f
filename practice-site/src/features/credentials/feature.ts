/*
 * Puts the credential routes together, adds their table to the site's rows, and plants example
 * credentials. The seeds cover typed secrets and connected services, both private and in a
 * project. Planting stores each row first and then, for typed ones, the grants that let agents and
 * workflows use it.
 */
import { defineFeature } from '../../kit/feature';
import { connectPageRoutes } from './connect-page';
import { credentialRights, FACEBOOK_PAGE, GOOGLE_ACCOUNT, type CredentialRow } from './credential-kind';
import { credentialList } from './credential-list';
import { credentialRoutes } from './credential-routes';
import { drivePickerRoutes } from './drive-picker';
import { SEEDED_CREDENTIALS } from './seeded-credentials';
import { SEEDED_PROJECTS } from '../people/seeded-projects';

/**
 * Merges into the kit's interface, which gives site.tables.credentials its row type.
 */
declare module '../../kit/feature' {
  interface SiteRows {
    credentials: CredentialRow;
  }
}

const ID = SEEDED_CREDENTIALS;
const OF_SHOP = { ownerId: 'lin', projectId: SEEDED_PROJECTS.harbour };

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
  {
    ownerId: 'lin',
    projectId: null,
    id: ID.google,
    name: 'yijun.lin@gmail.example',
    login: 'yijun.lin@gmail.example',
    type: GOOGLE_ACCOUNT,
    data: {},
    status: 'connected',
  },
  {
    ...OF_SHOP,
    id: ID.page,
    name: '港邊書店',
    login: '港邊書店',
    type: FACEBOOK_PAGE,
    data: {},
    status: 'connected',
    brand: 'harbour-books',
  },
];

export default defineFeature({
  routes: [...credentialRoutes, credentialList, ...connectPageRoutes, ...drivePickerRoutes],
  start: ({ services }) => services.projectThings.offer(credentialRights.thingsOfProjects('憑證')),
  seeds: {
    credentials: {
      plant(site) {
        for (const row of SEEDED) {
          // The shared time comes after the spread, so it would replace a time set in a seed.
          site.tables.credentials.put({ ...row, updatedAt: '2026-06-12T03:20:00Z' });
          // Connected accounts and pages are granted to nobody.
          if (row.status) continue;
          const { id, projectId } = row;
          // The place forms the grant kinds: 我的信箱 gets private_agents and private_workflows with
          // the id "private", while 店長信箱 gets project_agents and project_workflows with its
          // project's id. credentialsForNew looks for private_workflows.
          const place = projectId === null ? 'private' : 'project';
          const grants = [`${place}_agents`, `${place}_workflows`].map((kind) => ({
            kind,
            id: projectId ?? 'private',
            words: ['view'],
          }));
          credentialRights.lists.set(site, id, grants);
        }
      },
    },
  },
});
