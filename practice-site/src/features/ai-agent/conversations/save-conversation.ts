import { randomUUID } from 'node:crypto';
import { invalid, refusal } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import { modelRunOf, type ModelAsk } from '../agent-directory/models';
import type { AiConversationRow } from '../rows';

/** The Environment and the Computer's browser in which a task works. */
export interface TaskPlaces {
  work_folder_id?: string | null;
  browser_computer_id?: string | null;
}

export function createConversation(
  site: Site,
  personId: string,
  columns: Partial<AiConversationRow> = {},
): AiConversationRow {
  const time = columns.created_at ?? site.time();
  return site.tables.ai_conversations.put({
    id: randomUUID(),
    creator_id: personId,
    visibility: 'private',
    mode: 'chat',
    metadata: '{}',
    is_coding: 0,
    is_starred: 0,
    is_archived: 0,
    unread_count: 0,
    created_at: time,
    updated_at: time,
    ...columns,
  });
}

/** Ends the request with a 422 unless the person may talk to the Agent. Returns what the conversation stores. */
export function requireAgent({ services }: Site, personId: string, agentId: string | null | undefined) {
  const agent = services.agentDirectory.agentOf(personId, agentId);
  if (!agent) throw invalid({ custom_agent_id: ['找不到這個 Agent。'] });
  return { custom_agent_id: agent.isDefault ? null : agent.id };
}

/** Ends the request with a 422 unless both places are the person's own. */
export function requireOwnPlaces({ tables }: Site, personId: string, places: TaskPlaces): void {
  const { work_folder_id: environmentId, browser_computer_id: computerId } = places;
  if (environmentId && tables.work_folders.get(environmentId)?.user_id !== personId)
    throw invalid({ work_folder_id: ['找不到這個環境。'] });
  if (computerId && tables.computers.get(computerId)?.user_id !== personId)
    throw invalid({ browser_computer_id: ['找不到這台電腦。'] });
}

type Bound = Pick<AiConversationRow, 'creator_id' | 'custom_agent_id'>;

export const agentOfConversation = ({ services }: Site, row: Bound) =>
  services.agentDirectory.agentOf(row.creator_id ?? '', row.custom_agent_id);

export const takesTasks = (site: Site, row: Bound) => !agentOfConversation(site, row)?.answeredByWorkflow;

/** The columns that make a conversation a task. Ends the request with a 422 if it cannot be one. */
export function taskColumnsOf(
  site: Site,
  row: Bound,
  ask: ModelAsk & TaskPlaces,
): Partial<AiConversationRow> {
  if (!takesTasks(site, row)) throw refusal(422, '這個 Agent 由工作流回答，不能使用任務模式。');
  requireOwnPlaces(site, row.creator_id ?? '', ask);
  const { model, thinking_level } = modelRunOf(agentOfConversation(site, row), ask);
  return {
    mode: 'task',
    model,
    thinking_level,
    ...(ask.work_folder_id && { work_folder_id: ask.work_folder_id }),
    ...(ask.browser_computer_id && { browser_computer_id: ask.browser_computer_id }),
  };
}
