/*
 * Starts a practice site for each test and talks to it over HTTP, as different people. The tests
 * follow membership through its life: getting into a project, losing everything in it after
 * removal, and losing a capability while still a member. Where an answer alone would not prove
 * enough, they also read or change the site's tables directly. The two later tests close the site
 * from beforeEach and start one with other seeds in the same variable, so that afterEach closes
 * the one in use.
 */
import { tableChannelName } from '@velmora/core/custom-table/table/table-channel';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../../practice-site';
import { conversationIdsOf } from '../conversation/streams';
import { tableRights } from '../custom-table/table-rights';
import { favoriteRights } from '../asset/favorite-rights';
import { readablePagesOf } from '../document/openable-pages';
import { workflowRights } from '../workflow/workflow-kind';
import { MARKET } from './seed';
import { SEEDED_PROJECTS } from '../people/seeded-projects';

/**
 * The helpers below read this variable at each call, so they follow when a test puts another site
 * in it.
 */
let site: PracticeSite;
beforeEach(async () => {
  site = await startPracticeSite();
});
afterEach(() => site.close());

/**
 * Acts as the person 'new'. A 200 gives the parsed body and any other status gives the bare
 * number, so a test can compare the result with 404 or 204 directly and an empty answer is not
 * parsed.
 */
async function ask(method: string, path: string, body?: object): Promise<unknown> {
  const answer = await fetch(site.address + path, {
    method,
    headers: {
      authorization: `Bearer ${site.tokens.signIn('new').access_token}`,
      'content-type': 'application/json',
    },
    body: body && JSON.stringify(body),
  });
  return answer.status === 200 ? answer.json() : answer.status;
}
const projects = async () => {
  const { projects: held } = (await ask('GET', '/workspace/api/start-up')) as {
    projects: { name: string }[];
  };
  return held.map(({ name }) => name);
};

test('a newcomer finds the way into a project: by email domain, by invitation, or by a request', async () => {
  // instantJoin is true only for 中庭改造, whose domain matches the newcomer's, atrium.example.
  expect(await ask('GET', '/project/api/projects/search?q=')).toEqual({
    data: [
      { id: SEEDED_PROJECTS.atrium, name: '中庭改造', instantJoin: true },
      { id: SEEDED_PROJECTS.harbour, name: '港邊書店', instantJoin: false },
    ],
  });
  const join = (id: string) => ask('POST', '/project/api/projects/join', { project_id: id });
  expect(await join(SEEDED_PROJECTS.harbour)).toMatchObject({ result: 'requested' });
  expect(await ask('GET', '/project/api/my-join-requests')).toEqual({
    data: [{ projectName: '港邊書店' }],
    emailDomain: 'atrium.example',
  });
  // Asking to join 港邊書店 has not made the newcomer a member.
  expect(await projects()).toEqual([]);
  expect(await join(SEEDED_PROJECTS.atrium)).toMatchObject({ result: 'joined' });
  expect(await join(SEEDED_PROJECTS.atrium)).toMatchObject({ result: 'already-member' });

  // Nobody can accept an invitation that was sent to somebody else.
  expect(await ask('POST', '/project/api/my-invitations/i1/accept')).toBe(404);
  // This invitation leads into 港邊書店, where a join request is still open from above. The last check
  // expects that request to be gone as well.
  expect(await ask('POST', '/project/api/my-invitations/i2/accept')).toBe(204);
  expect(await projects()).toEqual(['中庭改造', '港邊書店']);
  expect(await ask('GET', '/project/api/my-join-requests')).toMatchObject({ data: [] });
});

test('a person who was removed from a project can no longer open anything in it', async () => {
  await site.close();
  site = await startPracticeSite({ seeds: 'all' });
  const { tables, services } = site;
  // Unlike ask, this signs in as a chosen person and parses the body of every answer, so it suits
  // only requests that answer with JSON, refusals included.
  const as = async (who: string, method: string, path: string, body?: object) => {
    const response = await fetch(site.address + path, {
      method,
      headers: {
        authorization: `Bearer ${site.tokens.signIn(who).access_token}`,
        'content-type': 'application/json',
      },
      body: body && JSON.stringify(body),
    });
    return { status: response.status, body: (await response.json()) as Record<string, unknown> };
  };
  // Counts what wu can open in 港邊書店, in five separate features. It is a function so that the same
  // count can be taken before and after the removal.
  const reached = () => ({
    pages: readablePagesOf(site, 'wu').filter((page) => page.project_id === SEEDED_PROJECTS.harbour).length,
    tables: tables.customTables
      .where({ projectId: SEEDED_PROJECTS.harbour })
      .filter(({ id }) => tableRights.may(site, 'wu', id, 'view')).length,
    workflows: tables.workflows
      .where({ projectId: SEEDED_PROJECTS.harbour })
      .filter(({ id }) => workflowRights.may(site, 'wu', id, 'view')).length,
    favorites: tables.assetFavorites
      .where({ projectId: SEEDED_PROJECTS.harbour })
      .filter(({ id }) => favoriteRights.may(site, 'wu', id, 'view')).length,
    chats: [...conversationIdsOf(tables, 'wu')].filter(
      (id) => tables.chat_conversations.get(id ?? '')?.project_id === SEEDED_PROJECTS.harbour,
    ).length,
  });
  // Gives wu a favorite in the project, so that this count too has something to lose.
  const kept = { ownerId: 'wu', projectId: SEEDED_PROJECTS.harbour, createdAt: site.time() };
  tables.assetFavorites.add({ ...kept, name: '書展的照片' });
  const member = `/project/${SEEDED_PROJECTS.harbour}/api/members/wu`;
  // Each count must start above zero, or the zeros expected at the end would prove nothing.
  expect(Object.values(reached()).every((count) => count > 0)).toBe(true);
  // Without a receiver the removal is refused and lists what wu owns. Nothing has changed at this
  // point, so the same request can succeed below.
  const refused = await as('lin', 'DELETE', member);
  expect(refused).toMatchObject({
    status: 409,
    body: { owned_work: services.projectThings.countOwned(SEEDED_PROJECTS.harbour, 'wu') },
  });
  const told: string[] = [];
  const { broadcast } = site.live;
  // Wraps the live broadcast to note the channel of each 'permissions.changed' message, and still
  // passes the message on.
  site.live.broadcast = (...said) => {
    if (said[1] === 'permissions.changed') told.push(said[0]);
    broadcast(...said);
  };
  expect(
    await as('lin', 'DELETE', member, { receiver_id: 'mail', delete_stranded_views: true }),
  ).toMatchObject({
    status: 200,
    body: { left_self: false },
  });
  const shown = tables.customTables
    .where({ projectId: SEEDED_PROJECTS.harbour })
    .map(({ id }) => tableChannelName(id));
  // Each table of the project must have been told; arrayContaining leaves room for other channels
  // and any order.
  expect(told).toEqual(expect.arrayContaining(shown));
  expect(reached()).toEqual({ pages: 0, tables: 0, workflows: 0, favorites: 0, chats: 0 });
  expect(services.projectThings.countOwned(SEEDED_PROJECTS.harbour, 'wu')).toEqual([]);
  expect(tables.people.get('wu')?.currentProjectId).toBe(MARKET.project);
  // A former member gets 404 and not 403, so the answer does not confirm that the project exists.
  expect((await as('wu', 'GET', `/project/${SEEDED_PROJECTS.harbour}/api/members`)).status).toBe(404);
});

test('a capability that is taken away no longer counts for the next request', async () => {
  await site.close();
  site = await startPracticeSite({ seeds: ['projects'] });
  const members = `/project/${MARKET.project}/api/members`;
  // Signs chen in anew for each call, so a changed answer comes from the roles in the tables and
  // not from an old token.
  const askAs = (path: string, method = 'GET') =>
    fetch(site.address + path, {
      method,
      headers: { authorization: `Bearer ${site.tokens.signIn('chen').access_token}` },
    });
  const flags = async () => ((await (await askAs(members)).json()) as { can_manage: boolean }).can_manage;
  expect([await flags(), (await askAs(`/project/${MARKET.project}/api/invitations`)).status]).toEqual([
    true,
    200,
  ]);
  // Only an owner may remove another owner.
  expect((await askAs(`${members}/lin`, 'DELETE')).status).toBe(403);
  // Changed straight in the table while the site runs. 企劃 is the only role chen has here, so the
  // 'members' capability goes with it.
  site.tables.projectRoles.patch(MARKET.planner, { capabilities: [] });
  expect([await flags(), (await askAs(`/project/${MARKET.project}/api/invitations`)).status]).toEqual([
    false,
    403,
  ]);
  // wu is not an owner, so chen could have removed them before the patch; the 403 comes from the
  // lost capability.
  expect((await askAs(`${members}/wu`, 'DELETE')).status).toBe(403);
});
