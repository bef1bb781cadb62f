/*
 * Fills the tables with one project that has something to show on each of its settings pages. The
 * ids in MARKET are fixed and exported, so that other code, such as projects.test.ts, can name the
 * project and its roles. Inside plant, later steps use what earlier ones return: the board needs
 * the table's id, and the skill's grant list needs the id of its new row.
 */
import type { Seed } from '../../kit/feature';
import { skillRights } from '../ai-agent/settings/skills/skill-kind';

export const MARKET = {
  project: '7a1e0000-0000-4000-8000-000000000001',
  owner: '7a1e0000-0000-4000-8000-000000000002',
  planner: '7a1e0000-0000-4000-8000-000000000003',
  helper: '7a1e0000-0000-4000-8000-000000000004',
  stalls: '7a1e0000-0000-4000-8000-000000000005',
} as const;

/**
 * 週末市集, with roles of its own, somebody who asks to join and somebody who was invited. 陳柏翰 owns a skill there, and
 * a board of a table that 吳思穎 does not reach.
 */
export const projectsSeed: Seed = {
  plant(site) {
    const { tables, services } = site;
    const projectId = MARKET.project;
    tables.projects.put({
      id: projectId,
      name: '週末市集',
      emailDomain: 'market.example',
      code: 'market',
      instructions: '回覆攤商時用敬語，日期一律寫成「8 月 3 日（六）」。',
    });
    for (const personId of ['lin', 'chen', 'wu']) tables.projectMembers.add({ projectId, personId });

    // Leaves out isOwnerRole, which is why the owner role above is written with a put of its own.
    const role = (id: string, name: string, personIds: string[], capabilities: string[]) =>
      tables.projectRoles.put({ id, projectId, name, personIds, capabilities });
    tables.projectRoles.put({
      id: MARKET.owner,
      projectId,
      name: '擁有者',
      personIds: ['lin'],
      isOwnerRole: true,
    });
    // chen can manage members and the AI agent but not the profile, which makes this role a test
    // of partial rights. 現場人員 has neither members nor capabilities.
    role(MARKET.planner, '企劃', ['chen'], ['members', 'ai_agent']);
    role(MARKET.helper, '現場人員', [], []);

    // The person 'mail' is not among the members added above, so this request is still waiting for
    // an answer.
    tables.joinRequests.add({ projectId, personId: 'mail', createdAt: site.ago(180) });
    tables.projectInvitations.add({
      projectId,
      email: 'baker@market.example',
      invitedByName: '林怡君',
      createdAt: site.ago(90),
    });

    // The grant goes to the role 企劃, so chen may create views here through that role. wu holds no
    // role in this project and gets nothing from it.
    const { tableId } = services.customData.makeTable({
      id: MARKET.stalls,
      name: '攤位',
      projectId,
      grants: [{ kind: 'role', id: MARKET.planner, words: ['create_views'] }],
      fields: { 費用: { type: 'number' } },
      rows: [{ title: '麵包', values: { 費用: 1200 } }],
    });
    services.customData.makeView({ kind: 'board', tableId, name: '攤位安排', ownerId: 'chen' });
    const skill = { ownerId: 'chen', projectId };
    const { id } = tables.agentSkills.add({
      ...skill,
      key: 'stall-letter',
      words: { label: '攤商通知', description: '寫信給攤商', prompt: '寫一封通知攤商的信。' },
      updatedAt: site.time(),
      trashed: false,
    });
    // The skill starts with an empty grant list, so it is shared with nobody through grants.
    skillRights.lists.set(site, id, []);
  },
};
