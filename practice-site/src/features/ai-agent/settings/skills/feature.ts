/*
 * Serves the list, templates, creation, change, template sync and deletion of skills, and lends
 * the skills to the agents' feature at start. Creation and change pass through `checkedWords`, and
 * a new skill also through `checkedKey`. Changed words are stored by `saveWords`, which keeps the
 * history, and `answerOf` then reads the row afresh. Deletion only marks the row as trashed, so
 * the routes look skills up with `liveSkill` or filter on the mark, while the offer to agents
 * includes trashed ones.
 */
import { skillKeyError } from '@velmora/core/ai-agent/settings/skills/skill-key';
import { skillEndpoints, type AgentSkill } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { defineFeature } from '../../../../kit/feature';
import { invalid } from '../../../../kit/refusal';
import { serve } from '../../../../kit/serve';
import type { Site } from '../../../../kit/site';
import { isInSamePlace, type Belonging } from '../../../../shared/permission/grantees';
import { placeFieldsOf, projectsOf } from '../../../../shared/permission/places';
import { thisMinute } from '../agents/agent-kind';
import { agentSkillsSeed } from './seed';
import {
  liveSkill,
  skillHistory,
  skillRights,
  skillTemplates,
  writeSkill,
  type AgentSkillRow,
  type SkillWords,
} from './skill-kind';

declare module '../../../../kit/feature' {
  interface SiteRows {
    agentSkills: AgentSkillRow;
  }
}

/** The "/" skills that people write in 設定, and that their agents pick. */
export default defineFeature({
  routes: [
    ...skillRights.routes,
    ...skillHistory.routes,

    serve(skillEndpoints.list, ({ person }, site) => ({
      data: site.tables.agentSkills
        .where({ trashed: false })
        .filter(({ id }) => skillRights.may(site, person.id, id, 'view'))
        .map(({ id }) => answerOf(site, person.id, id))
        .sort((one, other) => one.key.localeCompare(other.key)),
      can_manage: true,
      projects: projectsOf(site, person.id),
      new_skill_permissions: skillRights.newAddress,
    })),

    serve(skillEndpoints.templates, ({ person }, site) => ({
      data: skillTemplates
        .cards(site, person.id)
        .map((card) => ({ ...card, key: liveSkill(site, card.id)!.key })),
    })),

    serve(skillEndpoints.template, ({ person, params: { id } }, site) => {
      const { name, description, content } = skillTemplates.require(site, person.id, id);
      // The key is not part of a template's content, so it is read from the live skill.
      return { key: liveSkill(site, id)!.key, name, description, prompt: content.prompt };
    }),

    serve(skillEndpoints.create, ({ person, body }, site) => {
      const words = checkedWords(body);
      const make = () =>
        skillRights.create(site, person.id, body, (belonging) => {
          // Keys are unique per place, so the check has to wait until the belonging is known. It
          // throws before `add`, so a refused key leaves no row.
          const key = checkedKey(site, body.key, belonging);
          return site.tables.agentSkills.add({
            ...belonging,
            key,
            words,
            updatedAt: thisMinute(site),
            trashed: false,
          });
        });
      // If the template is no longer shared, the skill is still made, but does not name a template as its source.
      const templateId = skillTemplates
        .cards(site, person.id)
        .find(({ id }) => id === body.shared_template_id)?.id;
      // `make` takes no argument, so the words come from the request even when a template is
      // adopted; the template is only noted as the source.
      const { id } = templateId ? skillTemplates.adopt(site, person.id, templateId, make) : make();
      return answerOf(site, person.id, id);
    }),

    serve(skillEndpoints.update, ({ person, params: { id }, body }, site) => {
      skillRights.require(site, person.id, id, 'edit');
      // The body goes over the stored words, so a new label alone is checked together with the old
      // description and prompt. `checkedWords` returns just those three, which keeps the body's
      // other fields out of `words`.
      const words = checkedWords({ ...liveSkill(site, id)!.words, ...body });
      // Only the owner may share a template, so this comes before `saveFields`, which may store another owner.
      if (body.shared_as_template !== undefined)
        skillTemplates.setShared(site, person.id, id, body.shared_as_template);
      skillRights.saveFields(site, person.id, id, body);
      return saveWords(site, person.id, id, words);
    }),

    serve(skillEndpoints.templateSync, ({ person, params: { id } }, site) => {
      skillRights.require(site, person.id, id, 'edit');
      return saveWords(site, person.id, id, skillTemplates.latestFor(site, id).content);
    }),

    serve(skillEndpoints.remove, ({ person, params: { id } }, site) => {
      skillRights.require(site, person.id, id, 'delete');
      // Built while the skill is still live, because `liveSkill` gives undefined once it is
      // trashed. The lookahead stops longer keys from matching: for `quote`, both `/quote` and
      // `/quote,` match, but `/quotes` and `/quote-old` do not.
      const word = new RegExp(`/${liveSkill(site, id)!.key}(?![\\w-])`);
      site.tables.agentSkills.patch(id, { trashed: true });
      // The row outlives its rights, history and template data, which are kept under the same id
      // and have to be cleared one by one.
      skillRights.lists.remove(site, id);
      skillHistory.remove(site, id);
      skillTemplates.remove(site, id);
      // Counts agents that both pick this skill and name its key. The text alone would not do,
      // since a skill in another place can have the same key. The agents' picks and instructions
      // are left as they are.
      const naming = site.tables.customAgents
        .all()
        .filter(({ fields }) => fields.skills.includes(id) && word.test(fields.instructions));
      return { agents_naming_key: naming.length };
    }),
  ],
  seeds: { 'agent-skills': agentSkillsSeed },
  start(site) {
    site.services.projectThings.offer(skillRights.thingsOfProjects('技能'));
    // `all` reads the table at each call and passes the `trashed` mark along, so the receiver can
    // tell a deleted skill from a live one.
    site.services.customAgents.offerSkills({
      all: () =>
        site.tables.agentSkills
          .all()
          .map(({ id, key, words: { label, description }, projectId, trashed }) => ({
            id,
            key,
            label,
            description,
            projectId,
            trashed,
          })),
      // Asks with the agent itself as the grantee, so a person's own right to view the skill does
      // not count here.
      grants: (skillId, agentId) => skillRights.may(site, { kind: 'agent', id: agentId }, skillId, 'view'),
    });
  },
});

/**
 * The caller must have checked the right to edit, since nothing here does. The answer is built
 * after the write and so carries the new words and time.
 */
function saveWords(site: Site, personId: string, id: string, words: SkillWords): AgentSkill {
  skillHistory.track(site, id, { personId }, () => writeSkill(site, id, words));
  return answerOf(site, personId, id);
}

/** Refuses an invalid key, and one that another skill in the same place already has. */
function checkedKey({ tables }: Site, key: string, belonging: Belonging): string {
  // Trashed skills are left out, so deleting a skill frees its key. The same key in another place
  // is no clash: one person can have `quote` in a project and another `quote` in private.
  const isTaken = tables.agentSkills
    .where({ key, trashed: false })
    .some((row) => isInSamePlace(row, belonging));
  // A taken key is reported first; `skillKeyError` is asked only about a key that is free.
  const error = isTaken ? '這個位置已經有同一個代號的技能。' : skillKeyError(key);
  if (error) throw invalid({ key: [error] });
  return key;
}

/**
 * Stops at the first wrong field, so a refusal names one field at a time. The prompt is trimmed
 * only for the test and returned as typed.
 */
function checkedWords({ label, description, prompt }: SkillWords): SkillWords {
  if (label === '' || label.length > 50) throw invalid({ label: ['名稱要有 1 到 50 個字。'] });
  if (description === '' || description.length > 255)
    throw invalid({ description: ['一句話說明要有 1 到 255 個字。'] });
  if (prompt.trim() === '') throw invalid({ prompt: ['請填寫技能內容。'] });
  return { label, description, prompt };
}

/**
 * Needs a live skill: for an unknown or trashed id, reading `row.words` would throw. `can_share`
 * goes by ownership alone, so a person who may edit the skill but does not own it gets false.
 */
function answerOf(site: Site, personId: string, id: string): AgentSkill {
  const row = liveSkill(site, id)!;
  return {
    ...row.words,
    ...placeFieldsOf(site, personId, row),
    id,
    key: row.key,
    updated_at: row.updatedAt,
    can_edit: skillRights.may(site, personId, id, 'edit'),
    can_delete: skillRights.may(site, personId, id, 'delete'),
    can_share: row.ownerId === personId,
    permissions: skillRights.addressFor(site, personId, id),
    shared_as_template: skillTemplates.isShared(site, id),
    template_source: skillTemplates.sourceOf(site, personId, id),
    template_numbers: skillTemplates.numbersOf(site, personId, id),
  };
}
