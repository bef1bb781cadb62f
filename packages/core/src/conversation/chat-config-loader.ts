import { call, endpoint } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import type { Connectivity } from '../platform/platform-interfaces';
import type { TokenSource } from '../sign-in/token-source';
import { loadWithOwnerCopy } from '../web/owner-copy/load-with-owner-copy';
import type { OwnerCopy } from '../web/owner-copy/owner-copy';
import { chatConfigOf, type ChatConfig, type ClientConfig, type ChatInit } from './chat-config';
import { clientConfigShape } from './client-config';

export const CLIENT_CONFIG_PATH = '/api/client-config';

export const clientConfigEndpoint = endpoint({
  method: 'GET',
  path: CLIENT_CONFIG_PATH,
  answer: clientConfigShape,
});

export function readClientConfig(http: Pick<HttpClient, 'json'>): Promise<ClientConfig> {
  return call(http, clientConfigEndpoint);
}

export interface ChatConfigSources {
  http: Pick<HttpClient, 'json'>;
  tokens: Pick<TokenSource, 'current' | 'token'>;
  connectivity: Pick<Connectivity, 'isOnline'>;
  copy: OwnerCopy<ClientConfig>;
}

export interface ChatConfigLoader {
  /**
   * Reads the config from the site. If the site cannot be reached, returns the copy that was stored for this person.
   */
  readAnswer(ownerId: string | null): Promise<ClientConfig>;
  load(init?: ChatInit): Promise<ChatConfig>;
}

/** Simultaneous loads share one request. A later load asks the site again, because the config may have changed. */
export function createChatConfigLoader({
  http,
  copy,
  connectivity,
  tokens,
}: ChatConfigSources): ChatConfigLoader {
  let pending: Promise<ClientConfig> | null = null;

  const loader: ChatConfigLoader = {
    async readAnswer(ownerId) {
      const read = await loadWithOwnerCopy({
        load: () => readClientConfig(http),
        copy,
        ownerId,
        connectivity,
      });
      if (read.kind === 'unavailable') throw new Error('The chat config can not be read, and none is kept.');
      return read.fromCopy ? { ...read.value, isFromDevice: true } : read.value;
    },

    async load(init = {}) {
      pending ??= loader.readAnswer(tokens.current()?.ownerId ?? null).finally(() => {
        pending = null;
      });
      return chatConfigOf(await pending, init, tokens.token());
    },
  };
  return loader;
}

/** Creates the config loader for the Chat Background. */
export function chatBackgroundSources(sources: ChatConfigSources): { configLoader: ChatConfigLoader } {
  return { configLoader: createChatConfigLoader(sources) };
}
