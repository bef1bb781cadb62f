/*
 * Draws agents in the list that is grouped by place, each row with its name and description. The
 * projects, the state of the read and the selection callback pass through to that list unchanged.
 */
import { type Read } from '@velmora/core/async/read';
import { PlaceGroupedList } from '../place-grouped-list';
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { AGENT_FOLD_PREFIX } from '@velmora/core/ai-agent/settings/lists/list-words';
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import { RowLines } from '../row-lines';

export interface AgentListProps {
  agents: readonly CustomAgent[];
  projects: readonly PlaceProject[];
  activeAgentId: string | null;
  loading: boolean;
  /**
   * Typed as unknown because the rows come from `agents`; nothing here looks into the data of the
   * read.
   */
  read: Read<unknown>;
  onSelect(agent: CustomAgent): void;
}

export function AgentList({ agents, activeAgentId, ...rest }: AgentListProps) {
  return (
    <PlaceGroupedList
      {...rest}
      rows={agents}
      activeId={activeAgentId}
      testPrefix="agent"
      storagePrefix={AGENT_FOLD_PREFIX}
      renderRow={({ name, description, can_edit }) => (
        <RowLines name={name} note={description} readonly={!can_edit} testPrefix="agent" />
      )}
    />
  );
}
