/*
 * Reads the MCP servers into the query cache and exports the functions that change the cached
 * list. The query options are separate from the hook, so that they can also be used with a query
 * client alone.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { byName } from '@velmora/core/ai-agent/settings/lists/list-rows';
import {
  readMcpServers,
  type McpServer,
} from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import { useHttpClient } from '../../http/http-client-context';
import { listCacheWriters } from './list-cache';

export function useMcpServers({ enabled }: { enabled: boolean }) {
  return useQuery({ ...mcpServersQuery(useHttpClient()), enabled });
}

export function mcpServersKey() {
  return ['ai-agent', 'mcp-servers'] as const;
}

export function mcpServersQuery(http: HttpClient) {
  return queryOptions({
    queryKey: mcpServersKey(),
    async queryFn() {
      try {
        return await readMcpServers(http);
      } catch (error) {
        // The error is logged and then thrown again, so that the query still fails.
        logError('[use-mcp-servers] load failed:', error);
        throw error;
      }
    },
    staleTime: Infinity,
  });
}

/**
 * The writers take the same key as the query. With another key, saves and deletes would not show
 * in the list, which does not go stale by age.
 */
export const {
  put: putSavedServer,
  drop: dropServer,
  markStale: markMcpServersStale,
  reload: reloadMcpServers,
  lookAgain: lookAtMcpServersAgain,
} = listCacheWriters<McpServer>(mcpServersKey(), byName, readMcpServers);
