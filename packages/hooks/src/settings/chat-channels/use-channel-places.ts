/*
 * Defines the cached query for the places of a channel. The options take the client as an
 * argument, so they can be used outside a component, while the hook gets it from the context.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { readChannelPlaces } from '@velmora/core/settings/chat-channels/channel-requests';
import { useHttpClient } from '../../http/http-client-context';

export const CHANNEL_PLACES_KEY = ['settings', 'chat-channel-places'] as const;

export const channelPlacesQuery = (http: HttpClient) =>
  queryOptions({ queryKey: CHANNEL_PLACES_KEY, queryFn: () => readChannelPlaces(http) });

export const useChannelPlaces = () => useQuery(channelPlacesQuery(useHttpClient()));
