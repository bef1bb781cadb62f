/*
 * Opens the history of an agent in a dialog and reads the agent again after an older record was
 * restored. The dialog reports only that a restore took place, so `readBack` fetches the row and
 * hands it to the parent. If that fails, an error is shown above the record.
 */
import { useQueryClient } from '@tanstack/react-query';
import { HistoryDialog } from '@velmora/app-shared/history/history-dialog';
import { HistoryFields } from '@velmora/app-shared/history/history-fields';
import { agentHistoryFields } from '@velmora/core/ai-agent/settings/agents/agent-history-fields';
import { customAgentAddress, readCustomAgent } from '@velmora/core/ai-agent/settings/agents/agent-requests';
import { AGENT_RESTORE_UNREAD } from '@velmora/core/ai-agent/settings/agents/agent-words';
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { HISTORY_TITLE } from '@velmora/core/history/history-rules';
import { markAgentDirectoryStale } from '@velmora/hooks/ai-agent/agent-directory/agent-directory-query';
import { useAgentHistoryLabels } from '@velmora/hooks/ai-agent/settings/agents/use-agent-history-labels';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { useState } from 'react';

export interface AgentHistoryProps {
  agent: CustomAgent;
  canRestore: boolean;
  dirty: boolean;
  onRestored(row: CustomAgent): void;
}

/** The 版本紀錄 button and its dialog. */
export function AgentHistory({ agent, canRestore, dirty, onRestored }: AgentHistoryProps) {
  const http = useHttpClient();
  const client = useQueryClient();
  const [isOpen, setOpen] = useState(false);
  // Kept outside the dialog, so the message survives closing and reopening it. It goes away when
  // the next restore starts reading.
  const [isUnread, setUnread] = useState(false);
  const labels = useAgentHistoryLabels(agent.id, isOpen);

  // The response to a restore does not hold the agent.
  async function readBack(): Promise<void> {
    // Clears the message of an earlier attempt, so that it does not stand beside a reading that
    // may succeed.
    setUnread(false);
    // A failed request becomes null, which takes the same path as an empty answer below. Nothing
    // is thrown, which matters because the caller discards the promise.
    const row = await readCustomAgent(http, agent.id).catch(() => null);
    if (row) return onRestored(row);
    setUnread(true);
    // The restore itself has already happened, even though the new row could not be read. The
    // cached directory may therefore show the agent as it was before, and is marked so that it
    // gets fetched again.
    markAgentDirectoryStale(client);
  }

  return (
    <>
      <Button variant="quiet" size="toolbar" data-test="agent-history" onClick={() => setOpen(true)}>
        {HISTORY_TITLE}
      </Button>
      {isOpen && (
        <HistoryDialog
          basePath={customAgentAddress(agent.id)}
          canRestore={canRestore}
          dirty={dirty}
          onRestored={() => void readBack()}
          onClose={() => setOpen(false)}
          renderRecord={(record) => (
            <>
              {isUnread && (
                <StatusText tone="error" role="alert" data-test="agent-history-reload-error" className="mb-3">
                  {AGENT_RESTORE_UNREAD}
                </StatusText>
              )}
              <HistoryFields
                fields={agentHistoryFields(record, labels, agent.model_choices)}
                testId="agent-history-content"
              />
            </>
          )}
        />
      )}
    </>
  );
}
