/*
 * Checks against a practice site who can open a view but sees nothing in it because its table is
 * not shared with them. Each case creates tables and a view, reads both sets of permissions over
 * HTTP and compares them. The first test also signs in as each person, so the answer is held
 * against what the site really shows.
 */
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { SEEDED_PROJECTS } from '../../../../practice-site/src/features/people/seeded-projects';
import { readTable } from '../custom-table/table/table-requests';
import type { SentGrant } from '../permission/permission-answer';
import { readPermissions } from '../permission/permission-requests';
import { lacksTablePermission, readTablePermissions } from './table-permissions';
import { readViews, saveView } from './view-requests';

const { harbour } = SEEDED_PROJECTS;
const words = ['view_rows'];

// `named` lists the people expected to lack access. Sharing with the project's members covers `wu`
// but not `chen`, and sharing with its agents covers neither.
test.each<{ of: string; grants: SentGrant[]; named: string[] }>([
  { of: 'nobody else', grants: [], named: ['wu', 'chen'] },
  { of: 'one person', grants: [{ kind: 'user', id: 'chen', words }], named: ['wu'] },
  { of: 'all members', grants: [{ kind: 'project_members', id: harbour, words }], named: ['chen'] },
  { of: 'all agents', grants: [{ kind: 'project_agents', id: harbour, words }], named: ['wu', 'chen'] },
])(
  'if a table is shared with $of, the people who see nothing in its view are found',
  async ({ grants, named }) => {
    const { http, site } = await openSite();
    const { customData } = site.services;
    // Another table with this name is open to everybody.
    const table = { name: '薪資', projectId: harbour };
    const everybody = ['wu', 'chen'].map((id) => ({ kind: 'user', id, words }));
    customData.makeTable({ ...table, grants: everybody });
    const { tableId, viewIds } = customData.makeTable({ ...table, grants, views: ['board'] });
    // With an open table of the same name on either side, a lookup by name alone would find the
    // wrong grants whether it took the first or the last match, and nobody would be named.
    customData.makeTable({ ...table, grants: everybody });
    // Both people get the view itself, so only the grants of the table can make a difference.
    await saveView(http, 'board', viewIds['board']!, {
      grants: everybody.map((row) => ({ ...row, words: ['view'] })),
    });

    const view = (await readViews(http, 'board')).data.find(({ id }) => id === viewIds['board'])!;
    const shared = (await readPermissions(http, view.permissions!)).grants;
    const ofTable = (await readTablePermissions(http, await readTable(http, tableId)))!;
    // The filter keeps the order of the view's grants, so `named` has to list `wu` before `chen`.
    expect(shared.filter((grant) => lacksTablePermission(ofTable, grant)).map(({ id }) => id)).toEqual(named);

    // The site does not show the view to these people, but to the others.
    for (const id of ['wu', 'chen']) {
      const own = (await readViews((await signInOn(site, id)).http, 'board')).data;
      expect(own.some((each) => each.id === view.id)).toBe(!named.includes(id));
    }
  },
);

test('nobody is reported if the permissions of the table cannot be seen, or if a role may give access', async () => {
  const { http, site } = await openSite();
  const { customData } = site.services;
  site.tables.projectRoles.put({ id: 'shop', projectId: harbour, name: '店務', personIds: ['mail'] });
  const { tableId } = customData.makeTable({
    name: '薪資',
    projectId: harbour,
    grants: [
      { kind: 'user', id: 'wu', words },
      { kind: 'role', id: 'shop', words },
    ],
  });
  const table = await readTable(http, tableId);
  const { http: wu } = await signInOn(site, 'wu');
  // `wu` may see the rows but not the permissions, which gives null instead of an error.
  expect(await readTablePermissions(wu, table)).toBeNull();

  const ofTable = (await readTablePermissions(http, table))!;
  const person = { kind: 'user', id: 'mail', name: '', words: ['view'] };
  // The role may include a project member, so the first person is not reported, though nobody
  // checks who has the role. With `member: false` the role cannot apply. `lin` has no `member`
  // flag, so something other than the role must clear them, such as owning the table.
  expect([
    lacksTablePermission(ofTable, { ...person, member: true }),
    lacksTablePermission(ofTable, { ...person, member: false }),
    lacksTablePermission(ofTable, { ...person, id: 'lin' }),
  ]).toEqual([false, true, false]);
});
