/*
 * Defines the row of a skill and ties it to the shared rights, history and templates. All three
 * get the same name and look a skill up through `liveSkill`, so a trashed skill is gone for each
 * of them although its row remains. Changed words reach the row through `writeSkill`, which the
 * history also uses to restore.
 */
import { skillEndpoints, type AgentSkill } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import type { Site } from '../../../../kit/site';
import { defineHistory } from '../../../../shared/history/define-history';
import { definePermissions } from '../../../../shared/permission/define-permissions';
import { ownerAndPlaceIn } from '../../../../shared/permission/owner-and-place-in';
import type { Belonging } from '../../../../shared/permission/grantees';
import { DELETE, EDIT, VIEW } from '../../../../shared/permission/permission-kind';
import { defineTemplates } from '../../../../shared/template/define-templates';
import { thisMinute } from '../agents/agent-kind';

export type SkillWords = Pick<AgentSkill, 'label' | 'description' | 'prompt'>;

export interface AgentSkillRow extends Belonging {
  id: string;
  key: string;
  words: SkillWords;
  updatedAt: string;
  /** A deleted skill stays, so that an agent which picked it can still name it. */
  trashed: boolean;
}

/**
 * An unknown id and a trashed skill both give undefined, so a caller cannot tell them apart.
 */
export function liveSkill({ tables }: Site, id: string): AgentSkillRow | undefined {
  const row = tables.agentSkills.get(id);
  return row?.trashed ? undefined : row;
}

/**
 * Replaces the three words together and renews the time; key, owner and place stay as they are.
 */
export function writeSkill(site: Site, id: string, words: SkillWords): void {
  site.tables.agentSkills.patch(id, { words, updatedAt: thisMinute(site) });
}

const name = 'skill';
const { path } = skillEndpoints.list;

/**
 * `find` comes after the spread, so `liveSkill` is the lookup used even if the spread brings its
 * own.
 */
export const skillRights = definePermissions({
  name,
  path,
  rights: [EDIT, DELETE, VIEW],
  move: 'replace',
  starting: { members: ['view'], executors: ['view'] },
  ...ownerAndPlaceIn('agentSkills'),
  find: liveSkill,
});

export const skillHistory = defineHistory({
  name,
  path,
  rights: skillRights,
  content: (site, id) => liveSkill(site, id)!.words,
  restore: writeSkill,
});

export const skillTemplates = defineTemplates({
  name,
  syncs: true,
  // Puts the skill into the form templates use: the label serves as the name, and the content is
  // the words alone, without key or place.
  find(site, id) {
    const row = liveSkill(site, id);
    return row && { ...row, name: row.words.label, description: row.words.description, content: row.words };
  },
});
