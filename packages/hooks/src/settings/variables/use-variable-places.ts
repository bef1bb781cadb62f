/*
 * Defines the query for the places a variable can belong to, with its key exported so that a save
 * can mark the cached places as out of date.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { readVariablePlaces } from '@velmora/core/settings/variables/variable-requests';
import { useHttpClient } from '../../http/http-client-context';

export const VARIABLE_PLACES_KEY = ['settings', 'variable-places'] as const;

export const variablePlacesQuery = (http: HttpClient) =>
  queryOptions({ queryKey: VARIABLE_PLACES_KEY, queryFn: () => readVariablePlaces(http) });

export const useVariablePlaces = () => useQuery(variablePlacesQuery(useHttpClient()));
