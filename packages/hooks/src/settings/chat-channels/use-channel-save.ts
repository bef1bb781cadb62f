import { mutationOptions, type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import type { Fresh } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  CHAT_CHANNEL_LIST_ADDRESS,
  type ChannelChangePayload,
  createChannel,
  type NewChannelPayload,
  updateChannel,
} from '@velmora/core/settings/chat-channels/channel-requests';
import { useHttpClient } from '../../http/http-client-context';
import { reloadListTable } from '../../list-table/reload-list-table';

/** A save without an address creates a channel. */
export type ChannelSave =
  | { address: null; payload: NewChannelPayload }
  | { address: string; payload: Fresh<ChannelChangePayload> };

export const CHANNEL_SAVE_KEY = ['settings', 'save-chat-channel'] as const;

/**
 * Resolves only when the Chat Channel List contains the change. The data may contain a secret, so it is removed from
 * the cache when the form is closed.
 */
export const saveChannelMutation = (http: HttpClient, cache: QueryClient) =>
  mutationOptions({
    mutationKey: CHANNEL_SAVE_KEY,
    gcTime: 0,
    mutationFn: ({ address, payload }: ChannelSave) =>
      address === null ? createChannel(http, payload) : updateChannel(http, address, payload),
    onSuccess: () => reloadListTable(cache, CHAT_CHANNEL_LIST_ADDRESS),
  });

export const useChannelSave = () => useMutation(saveChannelMutation(useHttpClient(), useQueryClient()));

export function useReloadChannelList(): () => void {
  const cache = useQueryClient();
  return () => void reloadListTable(cache, CHAT_CHANNEL_LIST_ADDRESS);
}
