/*
 * Connects one agent to the shared history view and turns its records into labelled fields.
 * `RowHistory` reports whether it is open, and that flag goes to the hook that supplies the
 * labels.
 */
import { useQueryClient } from '@tanstack/react-query';
import { HistoryFields } from '@velmora/app-shared/history/history-fields';
import { agentHistoryFields } from '@velmora/core/ai-agent/settings/agents/agent-history-fields';
import { customAgentAddress, readCustomAgent } from '@velmora/core/ai-agent/settings/agents/agent-requests';
import { AGENT_RESTORE_UNREAD } from '@velmora/core/ai-agent/settings/agents/agent-words';
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { markAgentDirectoryStale } from '@velmora/hooks/ai-agent/agent-directory/agent-directory-query';
import type { AgentBinding } from '@velmora/hooks/ai-agent/settings/agents/agent-draft-store';
import { useAgentHistoryLabels } from '@velmora/hooks/ai-agent/settings/agents/use-agent-history-labels';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { useState } from 'react';
import { RowHistory } from '../row-history';

export function AgentHistory({ agent, binding }: { agent: CustomAgent; binding: AgentBinding }) {
  const http = useHttpClient();
  const client = useQueryClient();
  const [isOpen, setOpen] = useState(false);
  // Called on each render, as hooks must be; the flag tells it whether the history is open.
  const labels = useAgentHistoryLabels(agent.id, isOpen);

  // Gives null when the read fails instead of rejecting. The restore itself has gone through by
  // then, so a failed read must not look like a failed restore; `unreadLine` supplies the words
  // for this case.
  async function readBack(): Promise<CustomAgent | null> {
    const row = await readCustomAgent(http, agent.id).catch(() => null);
    // The agent was restored anyway, so the chat must read its list of agents again.
    if (!row) markAgentDirectoryStale(client);
    return row;
  }

  return (
    <RowHistory
      binding={binding}
      basePath={customAgentAddress(agent.id)}
      testPrefix="agent"
      readBack={readBack}
      unreadLine={AGENT_RESTORE_UNREAD}
      onOpenChange={setOpen}
      renderRecord={(record) => (
        <HistoryFields
          fields={agentHistoryFields(record, labels, agent.model_choices)}
          testId="agent-history-content"
        />
      )}
    />
  );
}
