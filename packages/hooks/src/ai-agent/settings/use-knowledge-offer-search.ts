import { readAgentKnowledgeOffer } from '@velmora/core/ai-agent/settings/agents/agent-choice-requests';
import { useEffect, useState } from 'react';
import { useHttpClient } from '../../http/http-client-context';
import { createKnowledgeOfferSearch, type KnowledgeOfferSearch } from './knowledge-offer-search';

/** The search of one dialog. The dialog calls `listNow` in an effect when it opens. */
export function useKnowledgeOfferSearch(agentId: string): KnowledgeOfferSearch {
  const http = useHttpClient();
  const [store] = useState(() =>
    createKnowledgeOfferSearch({ read: (search) => readAgentKnowledgeOffer(http, agentId, search) }),
  );
  useEffect(() => () => store.getState().dispose(), [store]);
  return store;
}
