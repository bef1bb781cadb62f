/*
 * Holds what is picked and typed while an agent is being created, and sends it. The person's
 * choices are kept in state, the templates come from a query, and the draft that is shown and sent
 * is worked out from both at each render. `submit` turns that draft into one request and reports
 * the end of it, in the dialog if it is still open and through the callbacks if not.
 */
import { useQueryClient } from '@tanstack/react-query';
import {
  createAgentPayload,
  EMPTY_AGENT_CREATE_DRAFT,
  mayCreateAgent,
  withBlankPicked,
  withNameTyped,
  withPlacePicked,
  withTemplatePicked,
  withTemplatesRead,
} from '@velmora/core/ai-agent/settings/agents/agent-create-draft';
import { createCustomAgent } from '@velmora/core/ai-agent/settings/agents/agent-requests';
import { AGENT_CREATE_FAILED } from '@velmora/core/ai-agent/settings/agents/agent-words';
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { lateFailureLine } from '@velmora/core/ai-agent/settings/lists/list-words';
import { errorMessage } from '@velmora/core/http/failure-lines';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import type { SharedTemplateCard } from '@velmora/core/template/template-records';
import { useState } from 'react';
import { useHttpClient } from '../../../http/http-client-context';
import { useIsMounted } from '../../../shared/use-is-mounted';
import { lookAtCustomAgentsAgain } from './use-custom-agents';
import { useSharedTemplates } from './use-shared-templates';

/** What to do when the request has ended. This also happens if the dialog was closed meanwhile. */
export interface AgentCreateReports {
  onCreated(row: CustomAgent, stillOpen: boolean): void;
  onFailedAfterClose(line: string): void;
}

export function useAgentCreateDraft({ onCreated, onFailedAfterClose }: AgentCreateReports) {
  const http = useHttpClient();
  const client = useQueryClient();
  const isOpen = useIsMounted();
  const templates = useSharedTemplates();
  const [picked, setPicked] = useState(EMPTY_AGENT_CREATE_DRAFT);
  const [creating, setCreating] = useState(false);
  const [createError, setCreateError] = useState('');

  // Worked out at render and not stored. The pick functions below change `picked`, so a later read
  // of the templates is applied to the same choices.
  const draft = templates.data ? withTemplatesRead(picked, templates.data) : picked;
  const places = templates.data?.places ?? [];
  const mayCreate = mayCreateAgent(draft, creating);

  async function submit(): Promise<void> {
    // `mayCreate` takes `creating` into account and comes from the render that made this function.
    if (!mayCreate) return;
    setCreateError('');
    setCreating(true);
    // Fixed before the request starts, so a late failure line names what was sent, even if the
    // name is changed meanwhile.
    const payload = createAgentPayload(draft);
    try {
      const row = await createCustomAgent(http, payload);
      onCreated(row, isOpen());
    } catch (error) {
      // The agent may exist although the request failed, so the list is read again without
      // delaying the error line.
      if (mayHaveBeenDone(error)) void lookAtCustomAgentsAgain(client, http);
      const line = errorMessage(error, AGENT_CREATE_FAILED);
      if (isOpen()) setCreateError(line);
      else onFailedAfterClose(lateFailureLine(payload.name, AGENT_CREATE_FAILED, line));
    } finally {
      setCreating(false);
    }
  }

  return {
    draft,
    templates,
    places,
    place: places.find(({ value }) => value === draft.place) ?? null,
    pickTemplate: (card: SharedTemplateCard) => setPicked((old) => withTemplatePicked(old, card)),
    pickBlank: () => setPicked(withBlankPicked),
    pickPlace: (value: string) => setPicked((old) => withPlacePicked(old, value)),
    typeName: (name: string) => setPicked((old) => withNameTyped(old, name)),
    mayCreate,
    creating,
    createError,
    submit,
  };
}
