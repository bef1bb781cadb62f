/*
 * Reads through a cached query where new credentials may go, and returns the progress of that read
 * next to the places themselves, which are null or an empty record until an answer is there.
 */
import { useQuery } from '@tanstack/react-query';
import { readOf } from '@velmora/core/async/read';
import { CREDENTIAL_PLACES_FAILED } from '@velmora/core/credentials/account-connection';
import { credentialEndpoints, type CredentialConnectTo } from '@velmora/core/credentials/credential-requests';
import { call } from '@velmora/core/http/endpoint';
import { useHttpClient } from '../http/http-client-context';

/**
 * One shared object, so the fallback keeps its identity from render to render.
 */
const NOT_READ: Record<string, CredentialConnectTo> = {};

/** The places in which new credentials can be saved or connected. */
export function useCredentialPlaces() {
  const http = useHttpClient();
  const places = useQuery({
    queryKey: ['credentials', 'places'],
    queryFn: () => call(http, credentialEndpoints.places),
  });
  const { data } = places;
  return {
    read: readOf(places, CREDENTIAL_PLACES_FAILED),
    saveTo: data?.saveTo ?? null,
    connectTo: data?.connectTo ?? null,
    accountConnectTo: data?.accountConnectTo ?? NOT_READ,
  };
}
