/*
 * Runs the shared permission, history, Share Page and template code against a test site, mostly
 * through the same request functions that a client uses. Nearly all tests work on the skill
 * `rota`, which lin owns, and look at it as different people. Tests that need a kind with special
 * behaviour define one on top of the same skill row. Every test opens its own site, so nothing
 * that one of them saves reaches the next.
 */
import {
  agentSkillAddress,
  createAgentSkill,
  readAgentSkills,
  readSharedSkillTemplates,
  skillEndpoints,
  syncAgentSkillFromTemplate,
  type SkillSavePayload,
} from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { readHistory, readHistoryRecord, restoreHistory } from '@velmora/core/history/history-requests';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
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
import { SHARED_SKILLS } from '@velmora/test-kit/site/shared-skills';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { describe, expect, test } from 'vitest';
import { BLANK_AGENT } from '../features/ai-agent/settings/agents/agent-kind';
import { skillRights, writeSkill } from '../features/ai-agent/settings/skills/skill-kind';
import { SEEDED_PAGES } from '../features/document/seed/seeded-pages';
import { SEEDED_PROJECTS } from '../features/people/seeded-projects';
import type { Site } from '../kit/site';
import { defineHistory } from './history/define-history';
import { definePermissions } from './permission/define-permissions';
import { EDIT, MANAGE, VIEW } from './permission/permission-kind';

const ROTA = agentSkillAddress('rota');
const LIST = `${ROTA}/permissions`;
const row = (kind: string, id: string, ...words: string[]) => ({ kind, id, words });
/**
 * Any success counts as 200, whatever the real status was. An error that is no request failure
 * gives undefined, which matches no expected status.
 */
const statusOf = (request: Promise<unknown>) =>
  request.then(
    () => 200,
    (error: unknown) => failureOf(error)?.status,
  );

const skillOf = async (http: HttpClient, id: string) =>
  (await readAgentSkills(http)).data.find((skill) => skill.id === id);
/**
 * The default texts differ from the seeded ones, so a call without a body is still a real change.
 */
const change = (http: HttpClient, id: string, body: SkillSavePayload = {}) =>
  call(http, skillEndpoints.update, {
    params: { id },
    body: { label: '新的', description: '新的', prompt: '新的', ...body },
  });
/**
 * Goes to the site directly instead of sending a request, so no person's rights come into it.
 */
const writePrompt = (site: Site, prompt: string) =>
  writeSkill(site, 'rota', { ...site.tables.agentSkills.get('rota')!.words, prompt });

/**
 * Without a project the agent is private to its owner, which decides whether a private group
 * reaches it.
 */
const agentOf = (id: string, ownerId: string, projectId: string | null = null) => ({
  id,
  ownerId,
  projectId,
  fields: BLANK_AGENT,
  updatedAt: '2026-07-01T04:00:00Z',
});

async function open() {
  const { site, http: lin } = await openSite({
    seeds: ['roles'],
    data: {
      ...SHARED_SKILLS,
      customAgents: [
        agentOf('of-atrium', 'chen', SEEDED_PROJECTS.atrium),
        agentOf('of-lin', 'lin'),
        agentOf('of-chen', 'chen'),
      ],
    },
  });
  const as = async (personId: string) => (await signInOn(site, personId)).http;
  return { site, lin, as };
}

describe('rights', () => {
  // Each row is one step down: chen lacks only the right to manage, wu can only read, and phone
  // may not even know that the skill exists, hence 404 instead of 403.
  test.each([
    { who: 'lin', as: 'the owner', read: 200, change: 200, readList: 200, saveList: 200 },
    { who: 'chen', as: 'an editor by role', read: 200, change: 200, readList: 200, saveList: 403 },
    { who: 'wu', as: 'a viewer', read: 200, change: 403, readList: 403, saveList: 403 },
    { who: 'phone', as: 'a member without a grant', read: 404, change: 404, readList: 404, saveList: 404 },
  ])('$as gets the expected answers', async ({ who, as: _role, ...expected }) => {
    const { site, as } = await open();
    site.tables.people.patch('phone', { phoneVerificationRequired: false });
    const http = await as(who);
    const skill = await skillOf(http, 'rota');
    // The requests run one after another in this order. The save comes last because it empties the
    // list on which the earlier answers depend.
    expect({
      read: await statusOf(readHistory(http, ROTA)),
      change: await statusOf(change(http, 'rota')),
      readList: await statusOf(readPermissions(http, LIST)),
      saveList: await statusOf(savePermissions(http, LIST, { grants: [] })),
    }).toEqual(expected);
    // The flags in the list of skills must agree with what the requests allow. For phone the skill
    // is missing, so both are false.
    expect([!!skill?.can_edit, !!skill?.permissions]).toEqual([
      expected.change === 200,
      expected.readList === 200,
    ]);
  });

  test("a grant to a group applies to the members, agents or workflows of the project, or to the owner's private agents or workflows", async () => {
    const { site, lin } = await open();
    // Asks as the agents themselves, not as the people who own them.
    const agentsIn = () =>
      ['of-atrium', 'of-lin', 'of-chen'].filter((id) =>
        skillRights.may(site, { kind: 'agent', id }, 'rota', 'view'),
      );
    await savePermissions(lin, LIST, {
      grants: [row('project_members', 'chen', 'edit'), row('private_agents', 'private', 'view')],
    });
    expect(['phone', 'wu'].map((id) => skillRights.may(site, id, 'rota', 'edit'))).toEqual([true, false]);
    // 編輯 does not include 刪除. Of the three agents, only lin's private one is reached, because lin
    // owns the skill.
    expect([skillRights.may(site, 'phone', 'rota', 'delete'), agentsIn()]).toEqual([false, ['of-lin']]);

    await savePermissions(lin, LIST, { owner_id: 'chen' });
    // The grants were not sent again, yet the private group now means chen's agents: it is
    // resolved against the current owner at each check. The former owner keeps no right of
    // ownership.
    expect([agentsIn(), skillRights.may(site, 'lin', 'rota', 'own')]).toEqual([['of-chen'], false]);
  });

  // Each body has a single fault. The role `atrium-design` is refused only because the same save
  // moves the skill to a private place.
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
    const before = await readPermissions(lin, LIST);
    expect(await statusOf(savePermissions(lin, LIST, body))).toBe(422);
    // Comparing the whole answer shows that no valid part of a refused body was stored either.
    expect(await readPermissions(lin, LIST)).toEqual(before);
  });

  test('a change that is refused halfway saves nothing', async () => {
    const { lin } = await open();
    const before = await readSharedSkillTemplates(lin);
    // The first key is valid by itself and only the owner is wrong, so the template list would
    // show a share that was stored too early.
    const body = { shared_as_template: true, owner_id: 'nobody' };
    expect(await statusOf(change(lin, 'rota', body))).toBe(422);
    expect(await readSharedSkillTemplates(lin)).toEqual(before);
  });

  test('a new thing starts with the Grant List of its place, and people are only found by their complete email address', async () => {
    const { lin, as } = await open();
    // The places begin with 私人, followed by lin's projects. The indexes below rely on the order of
    // those memberships, with harbour as the third place.
    const { places, people } = await readPermissions(lin, skillRights.newAddress);
    const words = { key: 'new', label: '新的', description: '新的', prompt: '新的' };
    const { id, permissions } = await createAgentSkill(lin, { ...words, place: SEEDED_PROJECTS.harbour });
    expect((await readPermissions(lin, permissions!)).grants).toEqual(places[2]!.grants);
    // wu was granted nothing by name and sees the skill through the starting list alone.
    expect(await skillOf(await as('wu'), id)).toBeDefined();

    expect((await readCandidates(lin, places[0]!.candidates)).kinds.map(({ value }) => value)).not.toContain(
      'user',
    );
    // An id for a new thing passes without a right, so this 403 comes from the check that wu is a
    // member of the project.
    expect(await statusOf(readCandidates(await as('wu'), places[1]!.candidates))).toBe(403);
    // Upper and lower case make no difference, but a part of an address finds nobody.
    expect([
      await readPerson(lin, people, 'WU@velmora.example'),
      await readPerson(lin, people, 'wu'),
    ]).toEqual([{ id: 'wu', name: '吳思穎' }, null]);
  });

  test('a Grant List can stay the same after a move, apply to another thing too, and be managed by somebody who was granted that right', async () => {
    const { site } = await open();
    let follows = true;
    const { lists, may, saveFields } = definePermissions({
      name: 'tree',
      path: '/trees',
      rights: [MANAGE, EDIT, VIEW],
      move: 'keep',
      // Both `root` and `child` read the one row of `rota`, so they share owner and place and
      // differ only in the list they use. Clearing `follows` cuts the child loose.
      find: ({ tables }, id) => ({
        ...tables.agentSkills.get('rota')!,
        listId: id === 'child' && follows ? 'root' : id,
      }),
      write: ({ tables }, _, belonging) => tables.agentSkills.patch('rota', belonging),
    });
    lists.set(site, 'root', [row('user', 'wu', 'manage'), row('role', 'atrium-design', 'edit')]);
    // wu manages the child through the list of `root`, but moving a thing is up to its owner.
    expect(() => saveFields(site, 'wu', 'child', { place: 'private' })).toThrow('你沒有權限');

    saveFields(site, 'lin', 'child', { place: 'private', grants: [] });
    // The move drops the role, which a private place does not accept, and adds the two Executor
    // Groups. The user stays although the save sent empty grants, since the child has no list of
    // its own to empty.
    expect(lists.get(site, 'root').map(({ kind }) => kind)).toEqual([
      'user',
      'private_agents',
      'private_workflows',
    ]);
    // wu's 權限控管 includes 編輯, while chen had only the role that the move removed.
    expect([may(site, 'wu', 'child', 'edit'), may(site, 'chen', 'child', 'view')]).toEqual([true, false]);
    follows = false;
    // The child now looks under its own id, where no grants are stored.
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
      content: { prompt: '第一版' },
    });
    expect(await statusOf(restoreHistory(await as('wu'), ROTA, start.id))).toBe(403);
    // The record exists, but it belongs to `rota` and must not open under another skill.
    expect(await statusOf(readHistoryRecord(lin, agentSkillAddress('minutes'), start.id))).toBe(404);
    expect((await restoreHistory(lin, ROTA, start.id)).record).toMatchObject({
      restored_from: start.id,
      person: { name: '林怡君' },
    });
    // The content already equals that record, so the second restore returns no record and the
    // count below grows by one only.
    expect((await restoreHistory(lin, ROTA, start.id)).record).toBeNull();
    expect(await readHistory(lin, ROTA)).toHaveLength(4);
  });

  test("people's changes that come close together share a record, and an agent's does not", async () => {
    const { site } = await open();
    // Read afresh at each call, so that `track` can see the prompt both before and after a change.
    const content = () => ({ prompt: site.tables.agentSkills.get('rota')!.words.prompt });
    const { track } = defineHistory({
      name: 'live',
      path: '/live',
      rights: skillRights,
      groupMinutes: 10,
      content,
      restore() {},
    });
    // The position serves as the prompt: lin writes 0, chen 1 and the agent 2.
    [{ personId: 'lin' }, { personId: 'chen' }, { agentName: '助理' }].forEach((by, at) =>
      track(site, 'rota', by, () => writePrompt(site, String(at))),
    );
    // The starting record keeps the prompt from before the first change. lin and chen share one
    // record that ends at chen's text, and the agent gets its own.
    expect(site.tables.historyRecords.where({ thing: 'live:rota' })).toMatchObject([
      { starting: true, content: { prompt: '第三版' } },
      { personIds: ['lin', 'chen'], content: { prompt: '1' } },
      { agentName: '助理' },
    ]);
  });
});

test('a Share Page opens at its Custom Link and at its id, first only for people who may read it, and for everybody once it is public', async () => {
  const { site, http: lin } = await openSite({ seeds: ['document'] });
  const { http: chen } = await signInOn(site, 'chen');
  const { setSlug, setPublic } = pageEndpoints;
  const params = { id: SEEDED_PAGES.meeting };
  const anonymous = (key: string) =>
    fetch(`${site.address}/document-share/${key}`).then(({ status }) => status);

  // The link is stored in lower case, which is the form the later requests use.
  expect(await call(chen, setSlug, { params, body: { slug: 'Team' } })).toEqual({ slug: 'team' });
  // Refused for three reasons: the link is taken, it is the id of another page, or it contains a
  // slash.
  for (const slug of ['team', SEEDED_PAGES.meeting, 'a/b']) {
    const request = call(lin, setSlug, { params: { id: SEEDED_PAGES.notes }, body: { slug } });
    expect(await statusOf(request)).toBe(422);
  }
  // Until the page is public, a visitor without a session gets the same 404 as for a page that
  // does not exist, while lin may read it.
  expect([await anonymous('team'), await statusOf(lin.send('/document-share/team'))]).toEqual([404, 200]);
  // Being able to read the page does not let lin publish it.
  expect(await statusOf(call(lin, setPublic, { params, body: { is_public: true } }))).toBe(403);
  await call(chen, setPublic, { params, body: { is_public: true } });
  expect([await anonymous('team'), await anonymous(SEEDED_PAGES.meeting)]).toEqual([200, 200]);
});

test('only people who have adopted a template can rate it, and the template gives nobody a right on its original', async () => {
  const { as } = await open();
  const [wu, chen] = [await as('wu'), await as('chen')];
  const [card] = (await readSharedSkillTemplates(wu)).data;
  expect(await statusOf(rateTemplate(wu, card!.listing_id!, 'bad'))).toBe(403);
  // Seeing the template card gives wu no access to the skill behind it.
  expect(await skillOf(wu, 'report')).toBeUndefined();

  const { words } = SHARED_SKILLS.agentSkills.find(({ id }) => id === 'report')!;
  const made = await createAgentSkill(wu, { ...words, key: 'mine', shared_template_id: 'report' });
  // The count of 2 includes wu's new copy, so one adoption was there before.
  expect(made.template_source).toMatchObject({ is_synced: true, may_rate: true, adoption_count: 2 });
  await rateTemplate(wu, card!.listing_id!, 'bad');
  await rateTemplate(wu, card!.listing_id!, 'good');
  // wu's second rating replaced the first. That leaves one good and no bad rating, so the rate is
  // 100.
  expect((await skillOf(chen, 'report'))!.template_numbers).toEqual({
    adoption_count: 2,
    good_rating_count: 1,
    bad_rating_count: 0,
    good_rating_rate: 100,
  });

  // Ending the share leaves wu's copy in place, but it can no longer be rated or synced.
  await change(chen, 'report', { shared_as_template: false });
  expect((await skillOf(wu, made.id))!.template_source).toMatchObject({
    is_shared: false,
    may_rate: false,
  });
  expect(await statusOf(syncAgentSkillFromTemplate(wu, made.id))).toBe(422);
});
