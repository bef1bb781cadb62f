import * as v from 'valibot';
import { emptyIfLeftOut } from '../../../form/with-known';
import { idAsText, rowsOf } from '../../../http/endpoint';
import { permissionFieldsShape, type WithPermissionFields } from '../../../permission/permission-answer';
import { flag, listRowEntries, templateRowEntries } from '../lists/list-rows';
import { keySlotEntries, modelChoiceShape } from '../models/model-picks';
import { toolReferenceShape } from '../tools/tool-references';

const text = v.nullish(v.string(), '');

/**
 * Unlike `rowsOf`, this refuses a list with a broken entry instead of leaving the entry out. A save sends the whole
 * list back, and would delete what was left out.
 */
const savedListOf = <Entry extends v.GenericSchema>(entry: Entry) => emptyIfLeftOut(v.array(entry), () => []);

export const customAgentShape = v.object({
  ...listRowEntries,
  ...templateRowEntries,
  name: v.string(),
  description: text,
  instructions: text,
  response_style: text,
  starter_prompts: savedListOf(v.string()),
  allows_conversation: flag,
  allows_specialist: flag,
  allows_coding: flag,
  task_point_budget: v.number(),
  tools: savedListOf(toolReferenceShape),
  /** For each type of tool, the credential that it uses. */
  tool_accounts: emptyIfLeftOut(v.record(v.string(), idAsText), () => ({})),
  skills: savedListOf(idAsText),
  /** Page ids. Their order decides which pages the prompt contains in full. */
  knowledge: savedListOf(idAsText),
  models: savedListOf(v.string()),
  model_choices: v.optional(rowsOf(modelChoiceShape), () => []),
  ...keySlotEntries(v.nullish(idAsText, null)),
  /** Two saves within one minute may leave the same value. */
  updated_at: v.nullish(v.string(), null),
});

const agentFieldsShape = v.object({
  name: v.string(),
  description: v.string(),
  instructions: v.string(),
  response_style: v.string(),
  starter_prompts: v.array(v.string()),
  allows_conversation: v.boolean(),
  allows_specialist: v.boolean(),
  allows_coding: v.boolean(),
  task_point_budget: v.number(),
  tools: v.array(toolReferenceShape),
  tool_accounts: v.record(v.string(), v.string()),
  skills: v.array(v.string()),
  knowledge: v.array(v.string()),
  models: v.array(v.string()),
  ...keySlotEntries(v.nullable(v.string())),
});

export const agentPayloadShape = v.object({
  ...agentFieldsShape.entries,
  /** Only sent by the owner. */
  shared_as_template: v.optional(v.boolean()),
  ...permissionFieldsShape.entries,
});

export type CustomAgent = v.InferOutput<typeof customAgentShape>;
/** The settings of an agent that a person can edit. */
export type AgentFields = v.InferOutput<typeof agentFieldsShape>;
type WholePayload = v.InferOutput<typeof agentPayloadShape>;
/** The fields that were changed in the form. */
export type AgentSavePayload = WithPermissionFields<
  Partial<AgentFields> & Omit<WholePayload, keyof AgentFields>
>;
