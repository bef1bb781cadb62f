/*
 * Describes the requests for skills and for the templates they can start from, and checks the data
 * in both directions. Types are inferred from the schemas, except where a caller passes something
 * else than what is sent: a save may name only some texts, and a template start also carries its
 * id. Creating and updating both read the list of skills, the first to recognize a skill that was
 * already made, the second to fill in unchanged texts.
 */
import * as v from 'valibot';
import { addressOf, call, endpoint, rowsOf } from '../../../http/endpoint';
import { lookInList } from '../../../http/find-new';
import type { HttpClient } from '../../../http/http-client';
import { permissionFieldsShape, type WithPermissionFields } from '../../../permission/permission-answer';
import { sharedTemplateCardShape } from '../../../template/template-records';
import { flag, listRowEntries, projectsShape, templateRowEntries } from '../lists/list-rows';
import { isSameText } from '../../../text/same-text';

const BASE = '/ai-agent/api/skills';
const TEMPLATES = '/ai-agent/api/shared-skill-templates';

/**
 * A null or missing text becomes empty, so forms can use it without a check.
 */
const text = v.nullish(v.string(), '');

const skillShape = v.object({
  ...listRowEntries,
  ...templateRowEntries,
  /** The word that is typed after "/". It never changes, because old messages refer to the skill by it. */
  key: v.string(),
  label: v.string(),
  description: text,
  prompt: text,
  updated_at: v.nullish(v.string(), null),
});

const wordsShape = v.object({ label: v.string(), description: v.string(), prompt: v.string() });
/**
 * A new skill needs its key, which saveShape lacks because the key is fixed afterwards. `owner_id`
 * can only be sent with a save.
 */
const createShape = v.object({
  ...wordsShape.entries,
  ...v.omit(permissionFieldsShape, ['owner_id']).entries,
  key: v.string(),
  shared_template_id: v.optional(v.string()),
});
/**
 * All three texts are required here, unlike in SkillSavePayload. updateAgentSkill closes this gap.
 */
const saveShape = v.object({
  ...wordsShape.entries,
  ...permissionFieldsShape.entries,
  shared_as_template: v.optional(v.boolean()),
});

const cardShape = v.object({ ...sharedTemplateCardShape.entries, key: v.string() });
/**
 * The answer has no id. readSharedSkillTemplate adds the one it asked for.
 */
const startShape = v.object({ key: v.string(), name: v.string(), description: text, prompt: text });

/**
 * `whenLost` tells the request layer what to do if no answer arrives. Creating is not simply
 * repeated, since that could make a second skill, while the other changes lead to the same state
 * when sent again. For a removal, an `agents_naming_key` that is neither a number nor a list
 * counts as 0, so an odd value does not make a finished deletion look failed.
 */
export const skillEndpoints = {
  list: endpoint({
    method: 'GET',
    path: BASE,
    answer: v.object({
      data: rowsOf(skillShape),
      can_manage: flag,
      projects: projectsShape,
      new_skill_permissions: v.nullish(v.string(), null),
    }),
  }),
  create: endpoint({
    method: 'POST',
    path: BASE,
    body: createShape,
    whenLost: 'if-missing',
    answer: skillShape,
  }),
  update: endpoint({
    method: 'PATCH',
    path: `${BASE}/:id`,
    body: saveShape,
    whenLost: 'again',
    answer: skillShape,
  }),
  templateSync: endpoint({
    method: 'POST',
    path: `${BASE}/:id/template-sync`,
    whenLost: 'again',
    does: 'set',
    answer: skillShape,
  }),
  remove: endpoint({
    method: 'DELETE',
    path: `${BASE}/:id`,
    whenLost: 'again',
    answer: v.object({
      /** How many agents still mention the key in their instructions. If the site sends a list, its length is used. */
      agents_naming_key: v.fallback(
        v.union([
          v.number(),
          v.pipe(
            v.array(v.unknown()),
            v.transform((agents) => agents.length),
          ),
        ]),
        0,
      ),
    }),
  }),
  templates: endpoint({ method: 'GET', path: TEMPLATES, answer: v.object({ data: rowsOf(cardShape) }) }),
  /** If the template is no longer shared, the site responds with 404 and a `message` for the person. */
  template: endpoint({ method: 'GET', path: `${TEMPLATES}/:id`, answer: startShape }),
};

export type AgentSkill = v.InferOutput<typeof skillShape>;
export type NewSkillPayload = v.InferOutput<typeof createShape>;
type SkillWords = v.InferOutput<typeof wordsShape>;
/**
 * The texts become optional for callers, who pass only what was changed. The other fields stay as
 * in saveShape.
 */
export type SkillSavePayload = WithPermissionFields<
  Partial<SkillWords> & Omit<v.InferOutput<typeof saveShape>, keyof SkillWords>
>;
export type SkillTemplateCard = v.InferOutput<typeof cardShape>;
export type SkillTemplateStart = v.InferOutput<typeof startShape> & { id: string };

/** The address of a skill. Its version history is read from a path below it. */
export const agentSkillAddress = (id: string) => addressOf(skillEndpoints.update, { params: { id } });

export const readAgentSkills = (http: HttpClient) => call(http, skillEndpoints.list);

/**
 * After a lost answer, the list is searched for the key that was sent. The key suits this because
 * it never changes, whereas a label may be edited.
 */
export async function createAgentSkill(http: HttpClient, body: NewSkillPayload): Promise<AgentSkill> {
  const look = lookInList(skillEndpoints.create, {
    read: async () => (await readAgentSkills(http)).data,
    isSent: ({ key }) => isSameText(key, body.key),
    answerOf: (skill) => skill,
  });
  return call(http, skillEndpoints.create, { body, look });
}

/** The request must have all three texts, so those that are not in `change` are sent as the site has them now. */
export function updateAgentSkill(
  http: HttpClient,
  id: string,
  change: SkillSavePayload,
  saved: SkillWords,
): Promise<AgentSkill> {
  // A function, so the list is read when the request needs its body and not before. If the skill
  // is not in the list, the texts of `saved` fill the gaps.
  const body = async () => {
    const { label, description, prompt } =
      (await readAgentSkills(http)).data.find((skill) => skill.id === id) ?? saved;
    // `change` must come last to win over the stored texts. If it holds only the label 'B' and
    // someone else has rewritten the prompt meanwhile, the new prompt is sent with the label 'B',
    // and neither edit is lost.
    return { label, description, prompt, ...change };
  };
  return call(http, skillEndpoints.update, { params: { id }, body });
}

export const syncAgentSkillFromTemplate = (http: HttpClient, id: string) =>
  call(http, skillEndpoints.templateSync, { params: { id } });

export const deleteAgentSkill = (http: HttpClient, id: string) =>
  call(http, skillEndpoints.remove, { params: { id } });

export const readSharedSkillTemplates = (http: HttpClient) => call(http, skillEndpoints.templates);

/**
 * The id is put in after the read, so that skillDraftFromTemplate can record which template the
 * new skill came from.
 */
export async function readSharedSkillTemplate(http: HttpClient, id: string): Promise<SkillTemplateStart> {
  return { ...(await call(http, skillEndpoints.template, { params: { id } })), id };
}
