import { queryOptions, skipToken, useIsMutating, useQuery } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { readChannel } from '@velmora/core/settings/chat-channels/channel-requests';
import { useHttpClient } from '../../http/http-client-context';
import { CHANNEL_SAVE_KEY, type ChannelSave } from './use-channel-save';

export const channelKey = (address: string | null) => ['settings', 'chat-channel', address] as const;

/** Not cached, so the channel is read whenever its form is opened. */
export const channelQuery = (http: HttpClient, address: string | null) =>
  queryOptions({
    queryKey: channelKey(address),
    queryFn: address === null ? skipToken : () => readChannel(http, address),
    staleTime: 0,
    gcTime: 0,
  });

/** Reads nothing while `address` is null. */
export function useChannel(address: string | null) {
  // If the form was closed and is opened again while its save is still running, the channel is only read after the
  // save.
  const isSaving =
    useIsMutating({
      mutationKey: CHANNEL_SAVE_KEY,
      predicate: ({ state }) => (state.variables as ChannelSave | undefined)?.address === address,
    }) > 0;
  return useQuery({
    ...channelQuery(useHttpClient(), address),
    enabled: ({ state }) => !isSaving || state.data !== undefined,
  });
}
