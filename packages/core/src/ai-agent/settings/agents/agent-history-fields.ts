/*
 * Turns a stored history record of an agent into labelled lines of text. The record's content is
 * read through tolerant helpers, and ids are replaced by names from the current catalogue, skills,
 * models and the titles kept with the record. A name that cannot be found falls back to what the
 * record itself holds, or to a note for a missing page. This way an old record can still be shown
 * after its tools or skills are gone.
 */
import * as v from 'valibot';
import { UNTITLED_PAGE_TITLE } from '../../../document/page-title';
import {
  recordIsTrue,
  recordList,
  recordText,
  recordWords,
  type WholeHistoryRecord,
} from '../../../history/history-record';
import { STARTER_PROMPTS_LABEL } from '../../starter-prompts';
import { ALLOWED_MODELS_TITLE, type ModelChoice } from '../models/model-picks';
import type { ToolCatalogue, ToolGroup } from '../tools/tool-catalogue';
import { toolReferenceKey, toolReferenceShape, type ToolReference } from '../tools/tool-references';
import { AGENT_PANE_TABS } from './agent-panes';
import {
  AGENT_DESCRIPTION_LABEL,
  AGENT_INSTRUCTIONS_LABEL,
  AGENT_NAME_LABEL,
  AGENT_RESPONSE_STYLE_LABEL,
  CODING_SWITCH_LABEL,
  CONVERSATION_SWITCH_LABEL,
} from './agent-words';
import type { AgentSkillChoices, OfferedAgentSkill } from './skill-picks';

/** The names of tools and skills. A history record holds only their ids. */
export interface AgentHistoryLabels {
  groups: readonly ToolGroup[];
  skills: readonly OfferedAgentSkill[];
}

export const NO_AGENT_HISTORY_LABELS: AgentHistoryLabels = { groups: [], skills: [] };

const NONE = '（沒有）';

export function agentHistoryLabels(
  catalogue: ToolCatalogue | null,
  skills: AgentSkillChoices | null,
): AgentHistoryLabels {
  // Either source may be null, which leaves its names out. Offered skills come first, so their
  // label wins if a skill is in both lists.
  return { groups: catalogue?.groups ?? [], skills: skills ? [...skills.offered, ...skills.picked] : [] };
}

/**
 * The lines of a history record, in the order of the form. A field that did not exist when the record was written has
 * no line.
 */
export function agentHistoryFields(
  record: WholeHistoryRecord,
  labels: AgentHistoryLabels,
  modelChoices: readonly ModelChoice[],
): { label: string; value: string }[] {
  // Tests presence and not value: an empty knowledge list still gets a line saying that there is
  // none, while a missing one gets no line.
  const holds = (key: string) => Object.hasOwn(record.content, key);
  const text = (key: string) => recordText(record, key);
  const yesOrNo = (key: string) => (recordIsTrue(record, key) ? '是' : '否');
  const modelLabel = (word: string) => modelChoices.find(({ value }) => value === word)?.label ?? word;
  // Entries that do not have the shape of a tool are dropped, so `toolLabel` can build a key from
  // every one that is left.
  const tools = recordList(record, 'tools').filter(isSavedTool);

  // The third element decides whether the line appears. Leave it out for a line that must appear
  // in every record.
  const lines: [label: string, value: string, drawn?: boolean][] = [
    [AGENT_NAME_LABEL, text('name')],
    [AGENT_DESCRIPTION_LABEL, text('description')],
    [AGENT_INSTRUCTIONS_LABEL, text('instructions')],
    [AGENT_RESPONSE_STYLE_LABEL, text('response_style') || '（空白）'],
    [STARTER_PROMPTS_LABEL, starterPromptLines(record), holds('starter_prompts')],
    [AGENT_PANE_TABS.tool.label, listed(tools, (tool) => toolLabel(tool, labels))],
    [AGENT_PANE_TABS.skill.label, listed(recordWords(record, 'skills'), (id) => skillLabel(id, labels))],
    [AGENT_PANE_TABS.knowledge.label, knowledgeLine(record), holds('knowledge')],
    [ALLOWED_MODELS_TITLE, listed(recordWords(record, 'models'), modelLabel)],
    // Some older records also hold a `fallback_model`. They show neither of the two models.
    ['預設 AI 模型', modelLabel(text('default_model')), holds('default_model') && !holds('fallback_model')],
    [CONVERSATION_SWITCH_LABEL, yesOrNo('allows_conversation')],
    [CODING_SWITCH_LABEL, yesOrNo('allows_coding'), holds('allows_coding')],
  ];
  // The default applies only to a missing third element, so an explicit false removes the line.
  return lines.flatMap(([label, value, drawn = true]) => (drawn ? [{ label, value }] : []));
}

/**
 * If the titles are missing or any of them is neither text nor null, the whole map becomes empty
 * instead of throwing. Every page is then shown as no longer existing.
 */
const titlesShape = v.fallback(v.record(v.string(), v.nullable(v.string())), {});

function knowledgeLine(record: WholeHistoryRecord): string {
  const titles = new Map(Object.entries(v.parse(titlesShape, record.knowledge_titles)));
  // `has` keeps two cases apart: a page with an empty or null title is untitled, while an id
  // without an entry no longer exists.
  const titleOf = (id: string) =>
    titles.has(id) ? titles.get(id) || UNTITLED_PAGE_TITLE : '（已不存在的文檔）';
  return listed(recordWords(record, 'knowledge'), titleOf) || NONE;
}

const listed = <Entry>(entries: Entry[], nameOf: (entry: Entry) => string) => entries.map(nameOf).join('、');

const starterPromptLines = (record: WholeHistoryRecord) =>
  recordWords(record, 'starter_prompts').join('\n') || NONE;

const isSavedTool = (entry: unknown): entry is ToolReference => v.is(toolReferenceShape, entry);

/**
 * Tools are matched by their reference key across all groups, and the first match gives the label.
 * Without a match, the saved name is used.
 */
function toolLabel(tool: ToolReference, { groups }: AgentHistoryLabels): string {
  const key = toolReferenceKey(tool);
  return (
    groups.flatMap(({ tools }) => tools).find((each) => toolReferenceKey(each) === key)?.label ?? tool.name
  );
}

/**
 * A known skill shows its label and command, as in 摘要（/sum）, and an unknown one shows its bare id.
 */
function skillLabel(id: string, { skills }: AgentHistoryLabels): string {
  const skill = skills.find((each) => each.id === id);
  return skill ? `${skill.label}（/${skill.key}）` : id;
}
