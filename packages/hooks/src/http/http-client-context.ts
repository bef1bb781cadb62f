import type { HttpClient } from '@velmora/core/http/http-client';
import { createContext, useContext } from 'react';

/** The HTTP client of the page. Hooks that accept another client read the context directly. */
export const HttpClientContext = createContext<HttpClient | null>(null);

export const useHttpClient = (): HttpClient => requireHttpClient(useContext(HttpClientContext));

/** For hooks that only need the client of the page if no other one was passed. */
export function requireHttpClient(client: HttpClient | null): HttpClient {
  if (!client) throw new Error('useHttpClient() needs an HttpClientContext above it.');
  return client;
}
