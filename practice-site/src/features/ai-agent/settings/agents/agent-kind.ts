/*
 * Defines what a custom agent is: its row, its blank state, and its rights, history and templates.
 * Those three are built by shared factories that get the same name and path, and they read the
 * agent from the `customAgents` table. Restoring a version goes through writeAgent, which merges
 * the change and stamps the time.
 */
import { agentEndpoints } from '@velmora/core/ai-agent/settings/agents/agent-requests';
import type { AgentFields } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { keySlotEntries } from '@velmora/core/ai-agent/settings/models/model-picks';
import type { Site } from '../../../../kit/site';
import { defineHistory } from '../../../../shared/history/define-history';
import { definePermissions } from '../../../../shared/permission/define-permissions';
import { ownerAndPlaceIn } from '../../../../shared/permission/owner-and-place-in';
import type { Belonging } from '../../../../shared/permission/grantees';
import { EDIT, VIEW } from '../../../../shared/permission/permission-kind';
import { defineTemplates } from '../../../../shared/template/define-templates';
import { MODELS } from '../../agent-directory/models';

/** The fields that a new agent gets from its template. */
const TEMPLATE_KEYS = [
  'description',
  'instructions',
  'response_style',
  'starter_prompts',
  'tools',
  'skills',
  'knowledge',
  'models',
] as const;
/**
 * Credentials, the point budget and `allows_specialist` are not part of a version, so restoring
 * one leaves them as they are.
 */
const HISTORY_KEYS = ['name', ...TEMPLATE_KEYS, 'allows_conversation', 'allows_coding'] as const;

export interface CustomAgentRow extends Belonging {
  id: string;
  fields: AgentFields;
  updatedAt: string;
}

/** Credentials are granted to one agent, so a copy starts without them. */
export const NO_CREDENTIALS = { ...keySlotEntries(null), tool_accounts: {} };

/**
 * A starting point, not a valid save: checkedAgentFields refuses an empty name and empty
 * instructions. The models start with everything in MODELS.
 */
export const BLANK_AGENT: AgentFields = {
  ...NO_CREDENTIALS,
  name: '',
  description: '',
  instructions: '',
  response_style: '',
  starter_prompts: [],
  allows_conversation: false,
  allows_specialist: false,
  allows_coding: false,
  task_point_budget: 500,
  tools: [],
  skills: [],
  knowledge: [],
  models: MODELS.map(({ value }) => value),
};

const name = 'agent';
const { path } = agentEndpoints.list;

/** `updatedAt` moves only once a minute, as on the real site, so a client cannot tell two saves apart by it. */
export function writeAgent(site: Site, id: string, change: Partial<AgentFields>): void {
  // The agent must exist. The merge is shallow: keys missing from `change` keep their value, but a
  // list such as `tools` is replaced as a whole.
  const { customAgents } = site.tables;
  customAgents.patch(id, {
    fields: { ...customAgents.get(id)!.fields, ...change },
    updatedAt: thisMinute(site),
  });
}

/**
 * Keeps the first 16 characters, up to the minute, so a time of `09:41:27` becomes `09:41:00Z`.
 * This relies on `site.time()` being an ISO string in UTC.
 */
export const thisMinute = (site: Site) => `${site.time().slice(0, 16)}:00Z`;

export const agentRights = definePermissions({
  name,
  path,
  rights: [EDIT, VIEW],
  move: 'replace',
  starting: { members: ['view'] },
  ...ownerAndPlaceIn('customAgents'),
});

export const agentHistory = defineHistory({
  name,
  path,
  rights: agentRights,
  content: ({ tables }, id) => pick(tables.customAgents.get(id)!.fields, HISTORY_KEYS),
  restore: (site, id, content) => writeAgent(site, id, content),
  // Adds page titles to a version, whose content holds only ids. Pages that no longer exist are
  // left out.
  moreRecord: ({ tables }, _id, { knowledge }) => ({
    knowledge_titles: Object.fromEntries(
      knowledge.flatMap((id) => {
        const page = tables.document_pages.get(id);
        return page ? [[id, page.title]] : [];
      }),
    ),
  }),
});

export const agentTemplates = defineTemplates({
  name,
  syncs: true,
  find({ tables }, id) {
    const row = tables.customAgents.get(id);
    if (!row) return undefined;
    const { fields } = row;
    // `tools` must come after the picked fields, to replace the stored tools that still have their
    // options.
    const content = { ...pick(fields, TEMPLATE_KEYS), tools: withoutOptions(fields.tools) };
    return { ...row, name: fields.name, description: fields.description, content };
  },
});

/** Copies and templates get no options of tools, because these name the mailbox of the agent's owner. */
export const withoutOptions = (tools: AgentFields['tools']): AgentFields['tools'] =>
  tools.map(({ options: _options, ...tool }) => tool);

/**
 * The cast restores the key types that `Object.fromEntries` loses. Values are not copied, so lists
 * are shared with `fields`.
 */
function pick<Key extends keyof AgentFields>(fields: AgentFields, keys: readonly Key[]) {
  return Object.fromEntries(keys.map((key) => [key, fields[key]])) as Pick<AgentFields, Key>;
}
