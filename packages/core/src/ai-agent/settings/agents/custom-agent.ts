import * as v from 'valibot';
import { idAsText, rowsOf } from '../../../http/endpoint';
import { permissionFieldsShape } from '../../../permission/permission-answer';
import { flagShape, listRowEntries, templateRowEntries } from '../lists/list-rows';
import { keySlotEntries, modelChoiceShape } from '../models/model-picks';
import { toolReferenceShape } from '../tools/tool-references';

const textShape = v.nullish(v.string(), '');

/** Unlike `rowsOf`, it drops no entry: a save sends the list back whole, and would delete what was dropped. */
const savedListOf = <Entry extends v.GenericSchema>(entry: Entry) => v.nullish(v.array(entry), () => []);

export const customAgentShape = v.object({
  ...listRowEntries,
  ...templateRowEntries,
  name: v.string(),
  description: textShape,
  instructions: textShape,
  response_style: textShape,
  starter_prompts: savedListOf(v.string()),
  allows_conversation: flagShape,
  allows_specialist: flagShape,
  allows_coding: flagShape,
  task_point_budget: v.number(),
  tools: savedListOf(toolReferenceShape),
  /** The credential through which each type of tool acts. */
  tool_accounts: v.nullish(v.record(v.string(), idAsText), () => ({})),
  skills: savedListOf(idAsText),
  /** Page ids. Their order decides which pages the prompt holds whole. */
  knowledge: savedListOf(idAsText),
  models: savedListOf(v.string()),
  model_choices: v.optional(rowsOf(modelChoiceShape), () => []),
  ...keySlotEntries(v.nullish(idAsText, null)),
  /** May be the same after two saves within one minute. */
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

/** What a save leaves out stays as it is. */
export const agentPayloadShape = v.object({
  ...v.partial(agentFieldsShape).entries,
  /** Only the owner sends it. */
  shared_as_template: v.optional(v.boolean()),
  ...permissionFieldsShape.entries,
});

export type CustomAgent = v.InferOutput<typeof customAgentShape>;
/** All that a person sets up in an agent. */
export type AgentFields = v.InferOutput<typeof agentFieldsShape>;
export type AgentSavePayload = v.InferOutput<typeof agentPayloadShape>;
