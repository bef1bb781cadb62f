/*
 * Shows the template behind an agent, with its rating and, unless the agent is read-only, a way to
 * sync from it. A sync replaces the agent on the server and passes the returned row to `onSynced`.
 * A new rating is written into the query cache under the agent's id.
 */
import { useQueryClient } from '@tanstack/react-query';
import { TemplateSourceCard } from '@velmora/app-shared/template/template-source-card';
import { syncCustomAgentFromTemplate } from '@velmora/core/ai-agent/settings/agents/agent-requests';
import { AGENT_SYNC_QUESTION } from '@velmora/core/ai-agent/settings/agents/agent-words';
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { templateSyncQuestion } from '@velmora/core/template/template-sync';
import type { AgentDraftStore } from '@velmora/hooks/ai-agent/settings/agents/agent-draft-store';
import { putAgentTemplateRating } from '@velmora/hooks/ai-agent/settings/agents/use-custom-agents';
import { sharedTemplatesKey } from '@velmora/hooks/ai-agent/settings/agents/use-shared-templates';
import { useTemplateSync } from '@velmora/hooks/template/use-template-sync';
import { useStore } from 'zustand';

export interface AgentTemplateSourceProps {
  agent: CustomAgent;
  readonly: boolean;
  store: AgentDraftStore;
  onSynced(row: CustomAgent): void;
}

/** The template that the agent was made from, if any. */
export function AgentTemplateSource({ agent, readonly, store, onSynced }: AgentTemplateSourceProps) {
  const client = useQueryClient();
  const view = useTemplateSync((http) => syncCustomAgentFromTemplate(http, agent.id), onSynced);
  // The draft is examined only while the sync question is open. Until then the selector gives
  // false, so edits in the form do not render this card. Once it is open, the question can mention
  // unsaved changes.
  const unsaved = useStore(store, (state) => view.asking && state.isUnsaved(readonly));
  // This return has to stay below the hooks, which must run in the same order for agents with and
  // without a template.
  if (!agent.template_source) return null;
  return (
    <TemplateSourceCard
      source={agent.template_source}
      cardsKey={sharedTemplatesKey}
      onRated={(rating) => putAgentTemplateRating(client, agent.id, rating)}
      sync={readonly ? null : { view, question: templateSyncQuestion(AGENT_SYNC_QUESTION, unsaved) }}
    />
  );
}
