import type { HttpClient } from '@velmora/core/http/http-client';
import { createContext, useContext } from 'react';

/** The page's way to the site. A hook that may be handed another way reads the context itself. */
export const HttpClientContext = createContext<HttpClient | null>(null);

export const useHttpClient = (): HttpClient => requireHttpClient(useContext(HttpClientContext));

/** For a hook that needs the client only where it was handed nothing else. */
export function requireHttpClient(client: HttpClient | null): HttpClient {
  if (!client) throw new Error('useHttpClient() needs an HttpClientContext above it.');
  return client;
}
