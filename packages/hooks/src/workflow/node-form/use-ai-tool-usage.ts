import { useQuery } from '@tanstack/react-query';
import { readAiToolUsage } from '@velmora/core/workflow/node-form/node-form-requests';
import { useHttpClient } from '../../http/http-client-context';

/** The number of AI Agents that may use the tool which the trigger provides. Undefined until it was read. */
export function useAiToolUsage(workflowId: string, nodeId: string): number | undefined {
  const http = useHttpClient();
  return useQuery({
    queryKey: ['workflow', 'ai-tool-usage', workflowId, nodeId],
    queryFn: () => readAiToolUsage(http, workflowId, nodeId),
  }).data;
}
