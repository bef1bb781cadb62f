import type { PermissionFields } from '../../../permission/permission-answer';
import { mergedStarterPrompts, starterPromptBoxesOf, starterPromptsToSave } from '../../starter-prompts';
import { changedFields } from '../../../form/changed-fields';
import { shapeOf } from '../../../form/draft-shape';
import { mergedList, mergedRecord } from '../../../form/merged-list';
import { type SharingBoxes, sharingFieldOf } from '../lists/template-sharing';
import { AI_MODEL_KEY_ROWS, type KeySlotColumn, type ModelChoice } from '../models/model-picks';
import { toolReferenceKey, type ToolReference } from '../tools/tool-references';
import type { AgentFields, AgentSavePayload, CustomAgent } from './custom-agent';

/** The id of the credential for each kind of model key. Without one, the agent pays in points. */
export type KeyPicks = Readonly<Record<KeySlotColumn, string>>;

/** The values of an agent's form. Lists and maps are shared with the saved row: replace them, never change them. */
export interface AgentDraft extends SharingBoxes {
  name: string;
  description: string;
  instructions: string;
  responseStyle: string;
  /** Always four entries, one for each box. */
  starterPrompts: readonly string[];
  allowsConversation: boolean;
  allowsSpecialist: boolean;
  allowsCoding: boolean;
  /** As typed. */
  taskPointBudget: string;
  tools: readonly ToolReference[];
  toolAccounts: Readonly<Record<string, string>>;
  skills: readonly string[];
  knowledge: readonly string[];
  models: readonly string[];
  /** The models that the site offers for this agent. The list is neither edited nor sent. */
  modelChoices: readonly ModelChoice[];
  keyPicks: KeyPicks;
}

export function agentDraftOf(row: CustomAgent): AgentDraft {
  return {
    name: row.name,
    description: row.description,
    instructions: row.instructions,
    responseStyle: row.response_style,
    starterPrompts: starterPromptBoxesOf(row.starter_prompts),
    allowsConversation: row.allows_conversation,
    allowsSpecialist: row.allows_specialist,
    allowsCoding: row.allows_coding,
    sharedAsTemplate: row.shared_as_template,
    mayShare: row.can_share,
    taskPointBudget: String(row.task_point_budget),
    tools: row.tools,
    toolAccounts: row.tool_accounts,
    skills: row.skills,
    knowledge: row.knowledge,
    models: row.models,
    modelChoices: row.model_choices,
    keyPicks: keyPicksOf(row),
  };
}

/** What a person types into the form. Everything else is picked. */
export const agentTextsOf = ({
  name,
  description,
  instructions,
  responseStyle,
  starterPrompts,
  taskPointBudget,
}: AgentDraft) => ({ name, description, instructions, responseStyle, starterPrompts, taskPointBudget });

/**
 * A text for comparing two drafts. Tools, skills and models are sorted first, because removing one and adding it again
 * moves it to the end, which is no change. The order of the knowledge counts: it decides which pages the prompt
 * contains in full.
 */
export function agentDraftShape({
  mayShare: _mayShare,
  modelChoices: _modelChoices,
  ...draft
}: AgentDraft): string {
  return shapeOf({
    ...draft,
    tools: draft.tools.map(toolShape).sort(),
    skills: [...draft.skills].sort(),
    models: [...draft.models].sort(),
  });
}

/** The lists and records of a form. Another window may have changed other entries of them meanwhile. */
export type AgentLists = Pick<
  AgentDraft,
  'tools' | 'toolAccounts' | 'skills' | 'knowledge' | 'models' | 'starterPrompts' | 'keyPicks'
>;

/** Merges each list in `changed` with the changes that others made between `before` and `newest`. */
export function mergeAgentLists<Changed extends Partial<AgentLists>>(
  changed: Changed,
  before: AgentLists,
  newest: AgentLists,
): Changed {
  const merged: Partial<AgentLists> = {};
  const { tools, toolAccounts, starterPrompts, keyPicks } = changed;
  if (tools)
    merged.tools = mergedList(
      { before: before.tools, changed: tools, newest: newest.tools },
      toolReferenceKey,
    );
  if (toolAccounts)
    merged.toolAccounts = mergedRecord({
      before: before.toolAccounts,
      changed: toolAccounts,
      newest: newest.toolAccounts,
    });
  if (keyPicks)
    merged.keyPicks = mergedRecord({ before: before.keyPicks, changed: keyPicks, newest: newest.keyPicks });
  if (starterPrompts)
    merged.starterPrompts = mergedStarterPrompts({
      before: before.starterPrompts,
      changed: starterPrompts,
      newest: newest.starterPrompts,
    });
  for (const list of ['skills', 'knowledge', 'models'] as const) {
    const ids = changed[list];
    if (ids) merged[list] = mergedList({ before: before[list], changed: ids, newest: newest[list] }, String);
  }
  return { ...changed, ...merged };
}

/** `saved` is the draft made from the stored agent. */
export const agentSavePayload = (
  draft: AgentDraft,
  saved: AgentDraft,
  extra: PermissionFields = {},
): AgentSavePayload => ({
  ...changedFields(agentFieldsOf(draft), agentFieldsOf(saved)),
  ...sharingFieldOf(draft, saved),
  ...extra,
});

export function agentFieldsOf(draft: AgentDraft): AgentFields {
  return {
    name: draft.name,
    description: draft.description,
    instructions: draft.instructions,
    response_style: draft.responseStyle,
    starter_prompts: starterPromptsToSave(draft.starterPrompts),
    allows_conversation: draft.allowsConversation,
    allows_specialist: draft.allowsSpecialist,
    allows_coding: draft.allowsCoding,
    task_point_budget: Number(draft.taskPointBudget) || 0,
    tools: [...draft.tools],
    tool_accounts: draft.toolAccounts,
    skills: [...draft.skills],
    knowledge: [...draft.knowledge],
    models: [...draft.models],
    ...eachKeySlot((column) => draft.keyPicks[column] || null),
  };
}

export const keyPicksOf = (row: CustomAgent): KeyPicks => eachKeySlot((column) => row[column] ?? '');

export const paysInPoints = (picks: KeyPicks): boolean => Object.values(picks).includes('');

const toolShape = (tool: ToolReference) => `${toolReferenceKey(tool)}|${shapeOf(tool.options ?? {})}`;

function eachKeySlot<Value>(valueOf: (column: KeySlotColumn) => Value): Record<KeySlotColumn, Value> {
  const entries = AI_MODEL_KEY_ROWS.map(({ column }) => [column, valueOf(column)]);
  return Object.fromEntries(entries) as Record<KeySlotColumn, Value>;
}
