/*
 * Builds example rows for skills, their grants, history and templates, plus the endpoints that act
 * on one skill's permissions and history. The rows refer to each other by plain string ids:
 * `skill:rota` ties the grant list and the history records to the skill `rota`, and the adoption
 * leads through `report-listing` to the template `report` and to `my-report`, made from it.
 * Renaming a skill's id therefore means changing each of these strings too. `satisfies` checks the
 * whole against the site's tables while keeping the literal types.
 */
import { skillEndpoints } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { historyEndpointsUnder } from '@velmora/core/history/history-requests';
import { permissionEndpointsUnder } from '@velmora/core/permission/permission-requests';
import type { AgentSkillRow } from '../../../../practice-site/src/features/ai-agent/settings/skills/skill-kind';
import { SEEDED_PROJECTS } from '../../../../practice-site/src/features/people/seeded-projects';
import type { SiteData } from '../../../../practice-site/src/kit/feature';
import type { HistoryRow } from '../../../../practice-site/src/shared/history/define-history';
// Imported for their types only: these features declare the tables.
import type {} from '../../../../practice-site/src/features/ai-agent/settings/agents/feature';
import type {} from '../../../../practice-site/src/features/ai-agent/settings/skills/feature';
import type {} from '../../../../practice-site/src/features/workflow/feature';
import type {} from '../../../../practice-site/src/shared/template/listings';
import type {} from '../../../../practice-site/src/features/permission/feature';

/**
 * The id doubles as the key, and the prompt doubles as the description, so a search for either
 * text finds both fields. Without a `projectId` the skill belongs to no project.
 */
const skill = (
  id: string,
  label: string,
  prompt: string,
  ownerId: string,
  projectId: string | null = null,
): AgentSkillRow => ({
  id,
  key: id,
  ownerId,
  projectId,
  words: { label, description: prompt, prompt },
  updatedAt: '2026-07-01T04:00:00Z',
  trashed: false,
});

/**
 * Its prompt equals that of the newest history record below, so the current state and the last
 * version agree. Change both together.
 */
const rota = skill('rota', '值班表', '第三版', 'lin', SEEDED_PROJECTS.atrium);
/**
 * `minute` goes unpadded into both the id and the time, so it needs two digits: 10 gives `rota-10`
 * at 00:10, while 5 would give the malformed time `00:5:00`. `by` is spread last and so overrides
 * the defaults. The label stays that of `rota` in each version.
 */
const versionOfRota = (prompt: string, minute: number, by: Partial<HistoryRow>) => ({
  id: `rota-${minute}`,
  thing: 'skill:rota',
  createdAt: `2026-07-15T00:${minute}:00Z`,
  starting: false,
  personIds: [],
  content: { ...rota.words, description: prompt, prompt },
  ...by,
});

/**
 * Skills for tests of the screens and routes that many kinds of things share. 林怡君's "rota" in 中庭改造 has a Grant List
 * and a history. There are three templates, and "my-report" is made from one. Needs the seed `roles`.
 */
export const SHARED_SKILLS = {
  agentSkills: [
    rota,
    skill('report', 'Weekly 週報', '整理一週的進度', 'chen'),
    skill('stock', '盤點', '清點架上的書', 'wu'),
    skill('minutes', '會議紀錄', '記下決定與待辦', 'lin'),
    skill('my-report', '我的週報', '改過的內容', 'lin'),
  ],
  grantLists: [
    {
      id: 'skill:rota',
      grants: [
        { kind: 'user', id: 'wu', words: ['view'] },
        { kind: 'role', id: 'atrium-design', words: ['edit'] },
      ],
    },
  ],
  historyRecords: [
    versionOfRota('第一版', 10, { starting: true }),
    versionOfRota('第二版', 20, { personIds: ['chen'] }),
    versionOfRota('第三版', 30, { personIds: ['lin'], agentName: '排班助理' }),
  ],
  templateListings: ['report', 'stock', 'minutes'].map((templateId) => ({
    id: `${templateId}-listing`,
    kind: 'skill',
    templateId,
    isShared: true,
  })),
  templateAdoptions: [
    { id: 'adoption', listingId: 'report-listing', kind: 'skill', madeId: 'my-report', personId: 'lin' },
  ],
} satisfies SiteData;

/**
 * Both groups of endpoints hang under the path of a single skill, which is taken from the update
 * endpoint.
 */
const { path } = skillEndpoints.update;
export const skillParts = {
  permissions: permissionEndpointsUnder(path),
  history: historyEndpointsUnder(path),
};
