import { queryOptions, useQuery } from '@tanstack/react-query';

import type { HttpClient } from '@velmora/core/http/http-client';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { readAsset } from '@velmora/core/media-editor/asset/asset-requests';

import { useAiChat, useAiChatStores } from '../ai-chat-context';

export interface TaskOutputAssetRead {
  asset: Asset | null;
  loading: boolean;
  /** True if the read has failed, for example because the asset was deleted or the person may not view it. */
  failed: boolean;
  needsConnection: boolean;
}

export function useTaskOutputAsset(assetId: string): TaskOutputAssetRead {
  const { http } = useAiChatStores().parts;
  const online = useAiChat((state) => state.online);
  return taskOutputAssetReadOf(useQuery(taskOutputAssetQuery(http, assetId, online)), online);
}

const taskOutputAssetKey = (assetId: string) => ['ai-agent', 'task-output-asset', assetId] as const;

function taskOutputAssetQuery(http: HttpClient, assetId: string, online: boolean) {
  return queryOptions({
    queryKey: taskOutputAssetKey(assetId),
    queryFn: () => readAsset(http, assetId),
    enabled: online,
    staleTime: Infinity,
  });
}

function taskOutputAssetReadOf(
  query: { data?: Asset; isError: boolean; isFetching: boolean },
  online: boolean,
): TaskOutputAssetRead {
  const isUnanswered = !query.data && !query.isError;
  // A read that was started before the connection was lost may still succeed.
  const waitsForConnection = !online && !query.isFetching;

  return {
    asset: query.data ?? null,
    loading: isUnanswered && !waitsForConnection,
    failed: query.isError,
    needsConnection: isUnanswered && waitsForConnection,
  };
}
