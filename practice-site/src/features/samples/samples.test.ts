/*
 * Tests the shared rights, history, Share Page and template code through samples, mostly with real
 * requests to a site opened for each test. Where samples do not use an option, such as a list kept
 * after a move or grouped history records, the test defines a small kind of its own over the same
 * table. The expected values lean on the seed: its grants, its three history records for "rota"
 * and its one adoption of "report".
 */
import { readHistory, readHistoryRecord, restoreHistory } from '@velmora/core/history/history-requests';
import { call } from '@velmora/core/http/endpoint';
import { failureOf } from '@velmora/core/http/request-failures';
import type { SentPermissionFields } from '@velmora/core/permission/permission-answer';
import {
  readCandidates,
  readPermissions,
  readPerson,
  savePermissions,
} from '@velmora/core/permission/permission-requests';
import { rateTemplate } from '@velmora/core/template/template-rating';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { describe, expect, test } from 'vitest';
import { defineHistory } from '../../shared/history/define-history';
import { definePermissions } from '../../shared/permission/define-permissions';
import { EDIT, MANAGE, VIEW } from '../../shared/permission/permission-kind';
import { sampleEndpoints, SAMPLES_PATH } from './sample-endpoints';
import { sampleRights, writeText } from './sample-kind';
import { SEEDED_PROJECTS } from '../people/seeded-projects';

const ROTA = `${SAMPLES_PATH}/rota`;
const LIST = `${ROTA}/permissions`;
const params = { id: 'rota' };
const row = (kind: string, id: string, ...words: string[]) => ({ kind, id, words });
/**
 * Lets a test compare plain numbers: 200 stands for any success, and an error that is not a
 * request failure gives undefined.
 */
const statusOf = (request: Promise<unknown>) =>
  request.then(
    () => 200,
    (error: unknown) => failureOf(error)?.status,
  );

/**
 * Opens a fresh site with one agent in the project and one private agent each for lin and chen, so
 * a group grant can be seen to reach some and miss others.
 */
async function open() {
  const { site, http: lin } = await openSite({
    seeds: ['samples'],
    data: {
      sampleExecutors: [
        {
          id: 'of-atrium',
          kind: 'agent',
          name: '專案的',
          ownerId: 'chen',
          projectId: SEEDED_PROJECTS.atrium,
        },
        { id: 'of-lin', kind: 'agent', name: '林的', ownerId: 'lin', projectId: null },
        { id: 'of-chen', kind: 'agent', name: '陳的', ownerId: 'chen', projectId: null },
      ],
    },
  });
  const as = async (personId: string) => (await signInOn(site, personId)).http;
  return { site, lin, as };
}

describe('rights', () => {
  // The roles come from the seed: chen edits through the role `atrium-design`, wu has a personal
  // view grant, and phone has nothing. Somebody who may view gets 403 for what goes further, while
  // somebody without any right gets 404, as if the sample did not exist.
  test.each([
    { who: 'lin', as: 'the owner', read: 200, change: 200, readList: 200, saveList: 200 },
    { who: 'chen', as: 'an editor by role', read: 200, change: 200, readList: 200, saveList: 403 },
    { who: 'wu', as: 'a viewer', read: 200, change: 403, readList: 403, saveList: 403 },
    { who: 'phone', as: 'a member without a grant', read: 404, change: 404, readList: 404, saveList: 404 },
  ])('$as gets the expected answers', async ({ who, as: _role, ...expected }) => {
    const { site, as } = await open();
    // Otherwise the pending phone verification, and not the missing grant, could decide what this
    // person is answered.
    site.tables.people.patch('phone', { phoneVerificationRequired: false });
    const http = await as(who);
    // Read before the requests below, because lin's last one empties the list. For phone the read
    // fails, and null then counts as false for both flags.
    const sample = await call(http, sampleEndpoints.read, { params }).catch(() => null);
    expect({
      read: await statusOf(readHistory(http, ROTA)),
      change: await statusOf(call(http, sampleEndpoints.change, { params, body: { text: 'x' } })),
      readList: await statusOf(readPermissions(http, LIST)),
      saveList: await statusOf(savePermissions(http, LIST, { grants: [] })),
    }).toEqual(expected);
    // The flags in the answer must agree with what the server really allows: `can_edit` with the
    // change, and the list's address with reading the list.
    expect([!!sample?.can_edit, !!sample?.permissions]).toEqual([
      expected.change === 200,
      expected.readList === 200,
    ]);
  });

  test("a grant to a group applies to the members, agents or workflows of the project, or to the owner's private agents or workflows", async () => {
    const { site, lin } = await open();
    const agentsIn = () =>
      ['of-atrium', 'of-lin', 'of-chen'].filter((id) =>
        sampleRights.may(site, { kind: 'agent', id }, 'rota', 'view'),
      );
    // Two group grants: edit for the project's members, and view for the private agents of whoever
    // owns the sample.
    await savePermissions(lin, LIST, {
      grants: [row('project_members', 'chen', 'edit'), row('private_agents', 'private', 'view')],
    });
    expect(['phone', 'wu'].map((id) => sampleRights.may(site, id, 'rota', 'edit'))).toEqual([true, false]);
    // Edit does not bring delete with it. Of the three agents only lin's private one qualifies,
    // since `of-atrium` belongs to a project and `of-chen` to somebody else.
    expect([sampleRights.may(site, 'phone', 'rota', 'delete'), agentsIn()]).toEqual([false, ['of-lin']]);

    // The stored grant is untouched, but the group follows the owner: it now means chen's private
    // agents, and lin no longer owns the sample.
    await savePermissions(lin, LIST, { owner_id: 'chen' });
    expect([agentsIn(), sampleRights.may(site, 'lin', 'rota', 'own')]).toEqual([['of-chen'], false]);
  });

  test.each<[string, SentPermissionFields]>([
    ["another project's role", { grants: [row('role', 'harbour-shop', 'view')] }],
    ["somebody else's private agent", { grants: [row('agent', 'of-chen', 'view')] }],
    ['a grantee without a right', { grants: [row('user', 'wu')] }],
    [
      'a role that the new place does not have',
      { place: 'private', grants: [row('role', 'atrium-design', 'edit')] },
    ],
    ['a project that is not theirs', { place: 'elsewhere' }],
    ['an unknown owner', { owner_id: 'nobody' }],
  ])('a save with %s is refused whole', async (_, body) => {
    const { lin } = await open();
    // The whole answer is compared before and after, so a save that kept only the valid part of a
    // body would show up.
    const before = await readPermissions(lin, LIST);
    expect(await statusOf(savePermissions(lin, LIST, body))).toBe(422);
    expect(await readPermissions(lin, LIST)).toEqual(before);
  });

  test('a change that is refused halfway saves nothing', async () => {
    const { lin } = await open();
    // The first field is valid and the second is not. The route sets sharing first, so "rota"
    // would appear among the cards if that step outlived the refusal.
    const body = { shared_as_template: true, owner_id: 'nobody' };
    const cards = () => call(lin, sampleEndpoints.cards);
    const before = await cards();
    expect(await statusOf(call(lin, sampleEndpoints.change, { params, body }))).toBe(422);
    expect(await cards()).toEqual(before);
  });

  test('a new thing starts with the Grant List of its place, and people are only found by their complete email address', async () => {
    const { lin, as } = await open();
    const { places, people } = await readPermissions(lin, sampleRights.newAddress);
    // No grants are sent, so the new sample must get the ones listed for its place. The test
    // relies on the order of `places`, where index 2 is the harbour project.
    const { id, permissions } = await call(lin, sampleEndpoints.make, {
      body: { name: '新的', place: SEEDED_PROJECTS.harbour },
    });
    expect((await readPermissions(lin, permissions!)).grants).toEqual(places[2]!.grants);
    // Nobody granted wu anything here; the right to read comes from the starting grant to members.
    expect(await statusOf(call(await as('wu'), sampleEndpoints.read, { params: { id } }))).toBe(200);

    expect((await readCandidates(lin, places[0]!.candidates)).kinds.map(({ value }) => value)).not.toContain(
      'user',
    );
    expect(await statusOf(readCandidates(await as('wu'), places[1]!.candidates))).toBe(403);
    // Case does not matter in the address, but a part of it finds nobody.
    expect([
      await readPerson(lin, people, 'WU@velmora.example'),
      await readPerson(lin, people, 'wu'),
    ]).toEqual([{ id: 'wu', name: '吳思穎' }, null]);
  });

  test('a Grant List can stay the same after a move, apply to another thing too, and be managed by somebody who was granted that right', async () => {
    const { site } = await open();
    // `find` reads this flag on every call, so changing it later redirects "child" from the list
    // of "root" to a list of its own.
    let follows = true;
    const { lists, may, saveFields } = definePermissions({
      name: 'tree',
      path: '/trees',
      rights: [MANAGE, EDIT, VIEW],
      move: 'keep',
      // Every id resolves to the row of "rota", so "root" and "child" share an owner and a place
      // and differ only in the list they use.
      find: ({ tables }, id) => ({
        ...tables.samples.get('rota')!,
        listId: id === 'child' && follows ? 'root' : id,
      }),
      write: ({ tables }, _, belonging) => tables.samples.patch('rota', belonging),
    });
    lists.set(site, 'root', [row('user', 'wu', 'manage'), row('role', 'atrium-design', 'edit')]);
    // Managing the list is not enough to move the thing to another place.
    expect(() => saveFields(site, 'wu', 'child', { place: 'private' })).toThrow('你沒有權限');

    saveFields(site, 'lin', 'child', { place: 'private', grants: [] });
    // The move keeps wu's personal grant although the request sent an empty list. The project's
    // role is gone, and the two private groups have been added.
    expect(lists.get(site, 'root').map(({ kind }) => kind)).toEqual([
      'user',
      'private_agents',
      'private_workflows',
    ]);
    // wu's manage grant on "root" covers editing "child", while chen lost access together with the
    // role.
    expect([may(site, 'wu', 'child', 'edit'), may(site, 'chen', 'child', 'view')]).toEqual([true, false]);
    follows = false;
    expect(may(site, 'wu', 'child', 'view')).toBe(false);
  });
});

describe('history', () => {
  test('a restore requires 編輯, and writes a record only when it changes something', async () => {
    const { lin, as } = await open();
    // Records come newest first, so the last one is the starting record.
    const start = (await readHistory(lin, ROTA)).at(-1)!;
    expect(await readHistoryRecord(lin, ROTA, start.id)).toMatchObject({
      starting: true,
      content: { text: '第一版' },
    });
    expect(await statusOf(restoreHistory(await as('wu'), ROTA, start.id))).toBe(403);
    // The record exists, but it belongs to "rota" and cannot be read under another sample.
    expect(await statusOf(readHistoryRecord(lin, `${SAMPLES_PATH}/minutes`, start.id))).toBe(404);
    expect((await restoreHistory(lin, ROTA, start.id)).record).toMatchObject({
      restored_from: start.id,
      person: { name: '林怡君' },
    });
    // The text already equals that record, so nothing is written. That leaves the three seeded
    // records plus the first restore, four in all.
    expect((await restoreHistory(lin, ROTA, start.id)).record).toBeNull();
    expect(await readHistory(lin, ROTA)).toHaveLength(4);
  });

  test("people's changes that come close together share a record, and an agent's does not", async () => {
    const { site } = await open();
    const content = () => ({ text: site.tables.samples.get('rota')!.text });
    // The new name gives this history records of its own under `live:rota`, apart from the seeded
    // ones, so it begins with a starting record of the current text.
    const { track } = defineHistory({
      name: 'live',
      path: '/live',
      rights: sampleRights,
      groupMinutes: 10,
      content,
      restore() {},
    });
    // The index becomes the text: lin writes 0, chen 1 and the agent 2. The first two fall within
    // ten minutes and share a record that holds the later text, 1.
    [{ personId: 'lin' }, { personId: 'chen' }, { agentName: '助理' }].forEach((by, at) =>
      track(site, 'rota', by, () => writeText(site, 'rota', String(at))),
    );
    expect(site.tables.historyRecords.where({ thing: 'live:rota' })).toMatchObject([
      { starting: true, content: { text: '第三版' } },
      { personIds: ['lin', 'chen'], content: { text: '1' } },
      { agentName: '助理' },
    ]);
  });
});

test('a Share Page opens at its Custom Link and at its id, first only for people who may read it, and for everybody once it is public', async () => {
  const { site, lin, as } = await open();
  const { setSlug, setPublic } = sampleEndpoints.sharing;
  const anonymous = (key: string) =>
    fetch(`${site.address}/sample-share/${key}`).then(({ status }) => status);

  // Custom Links are stored in lower case.
  expect(await call(lin, setSlug, { params, body: { slug: 'Team' } })).toEqual({ slug: 'team' });
  // Refused in turn because the link is taken, because it is the id of another sample, and because
  // it contains a slash.
  for (const slug of ['team', 'rota', 'a/b']) {
    expect(await statusOf(call(lin, setSlug, { params: { id: 'minutes' }, body: { slug } }))).toBe(422);
  }
  // Before publishing, a visitor who is not signed in gets 404, while wu's view grant opens the
  // page.
  expect([await anonymous('team'), await statusOf((await as('wu')).send('/sample-share/team'))]).toEqual([
    404, 200,
  ]);
  // An editor may not publish; the owner may.
  expect(await statusOf(call(await as('chen'), setPublic, { params, body: { is_public: true } }))).toBe(403);
  await call(lin, setPublic, { params, body: { is_public: true } });
  expect([await anonymous('team'), await anonymous('rota')]).toEqual([200, 200]);
});

test('only people who have adopted a template can rate it, and the template gives nobody a right on its original', async () => {
  const { as } = await open();
  const [wu, chen] = [await as('wu'), await as('chen')];
  const report = { params: { id: 'report' } };
  // The first card is taken to be "report", which the counts further down depend on.
  const [card] = (await call(wu, sampleEndpoints.cards)).data;
  expect(await statusOf(rateTemplate(wu, card!.listing_id!, 'bad'))).toBe(403);
  // Seeing the card does not open the original.
  expect(await statusOf(call(wu, sampleEndpoints.read, report))).toBe(404);

  const made = await call(wu, sampleEndpoints.make, { body: { name: '吳的', template_id: 'report' } });
  // The seed has already adopted "report" once for lin, so wu's adoption is the second.
  expect(made.template_source).toMatchObject({ is_synced: true, may_rate: true, adoption_count: 2 });
  await rateTemplate(wu, card!.listing_id!, 'bad');
  // A second rating by the same person replaces the first, which is why the counts below show one
  // good, no bad and a rate of 100.
  await rateTemplate(wu, card!.listing_id!, 'good');
  expect((await call(chen, sampleEndpoints.read, report)).template_numbers).toEqual({
    adoption_count: 2,
    good_rating_count: 1,
    bad_rating_count: 0,
    good_rating_rate: 100,
  });

  await call(chen, sampleEndpoints.change, { ...report, body: { shared_as_template: false } });
  // The adopted sample still names its source after sharing stops, but it can no longer be rated
  // or synced.
  expect((await call(wu, sampleEndpoints.read, { params: made })).template_source).toMatchObject({
    is_shared: false,
    may_rate: false,
  });
  expect(await statusOf(call(wu, sampleEndpoints.sync, { params: made }))).toBe(422);
});
