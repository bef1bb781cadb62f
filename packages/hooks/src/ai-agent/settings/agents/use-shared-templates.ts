/*
 * Reads the shared templates through the query cache, so components that use the hook at the same
 * time share one result.
 */
import { useQuery } from '@tanstack/react-query';
import { readSharedTemplates } from '@velmora/core/ai-agent/settings/agents/agent-requests';
import { TEMPLATE_CARDS_ROOT } from '@velmora/core/template/template-cards';
import { useHttpClient } from '../../../http/http-client-context';

/**
 * Begins with `TEMPLATE_CARDS_ROOT`, so invalidating that root also reaches this query.
 */
export const sharedTemplatesKey = [...TEMPLATE_CARDS_ROOT, 'agent'] as const;

/** The templates and places in the dialog 建立 AI Agent. */
export function useSharedTemplates() {
  const http = useHttpClient();
  return useQuery({ queryKey: sharedTemplatesKey, queryFn: () => readSharedTemplates(http) });
}
