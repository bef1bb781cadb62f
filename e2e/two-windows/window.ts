import { changesOverNewest } from '@velmora/core/form/changes-over-newest';
import { mergedList, type MergeStates } from '@velmora/core/form/merged-list';
import { createHttpClient } from '@velmora/core/http/http-client';
import { readRoles, updateRole } from '@velmora/core/settings/project/roles/role-requests';
import { createPkceRequests } from '@velmora/core/sign-in/pkce-requests';
import { unguardedSignIn } from '@velmora/core/sign-in/sign-in-guard';
import { createMemorySignInMemo } from '@velmora/core/sign-in/sign-in-memo';
import { standardPkceCrypto } from '@velmora/core/sign-in/standard-pkce-crypto';
import { createTokenClient } from '@velmora/core/sign-in/token-client';
import { createTokenSource, type TokenSet } from '@velmora/core/sign-in/token-source';
import { createOwnerCopyStore } from '@velmora/core/web/owner-copy/owner-copy-store';
import { createWebLocks } from '@velmora/core/web/web-locks';

/** The vault that the test gives to all windows, as the main process does. */
declare const vault: (act: 'read' | 'write' | 'clear', text?: string) => Promise<string | null>;

const baseUrl = new URLSearchParams(location.search).get('site')!;

const tokens = createTokenSource({
  store: {
    read: async () => JSON.parse((await vault('read')) ?? 'null') as TokenSet | null,
    async write(set) {
      await vault('write', JSON.stringify(set));
    },
    async clear() {
      await vault('clear');
    },
  },
  opener: { open: async () => ({ ok: false, error: 'login_screen_only' }) },
  lock: createWebLocks(),
  tokenClient: createTokenClient({ baseUrl, fetch: (...request) => fetch(...request), now: Date.now }),
  now: Date.now,
  pkceRequests: createPkceRequests({
    target: { clientId: 'velmora-desktop', redirectUri: 'http://127.0.0.1/oauthredirect' },
    baseUrl,
    scopes: ['workspace'],
    crypto: standardPkceCrypto,
  }),
  memo: createMemorySignInMemo(),
  guard: unguardedSignIn,
});

const http = createHttpClient({
  baseUrl,
  tokens,
  fetch: (...request) => fetch(...request),
  locks: createWebLocks(),
});

/** The client in one window, with the functions that the tests call. */
const client = {
  tokens,
  http,
  async addRight(project: string, id: string, right: string) {
    const read = async () => (await readRoles(http, project)).data.find((role) => role.id === id)!;
    const merges = { capabilities: (states: MergeStates<string[]>) => mergedList(states, String) };
    const changed = { capabilities: [right] };
    await updateRole(
      http,
      project,
      id,
      changesOverNewest({ before: { capabilities: [] }, changed, read, merges }),
    );
  },
  startUpCopy: createOwnerCopyStore('start-up'),
};
export type Client = typeof client;

Object.assign(window, { client });
