/*
 * Runs a real AI chat store on parts that a test drives by hand. The store's requests go to the
 * hand site and wait there for an answer, while message rows come from an in-memory table. `sync`
 * writes a row into that table and then tells the watches the store has registered, which may read
 * it back through `getAll`. The store is started before it is returned, so overrides have to be
 * passed in at creation.
 */
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { Metadata } from '@velmora/core/conversation/metadata';
import type { AiChatParts } from '@velmora/hooks/ai-agent/chat/ai-chat-parts';
import { createAiChatStore } from '@velmora/hooks/ai-agent/chat/store/ai-chat-store';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { createHandTimers } from '../hand-timers';
import { createHandSite, nextTurn } from './hand-site';

const model = (value: string) => ({ value, label: value, lab: '' });

export const HAND_AGENTS: OfferedAgent[] = [
  { id: 'default', name: '助理', isDefault: true, supportedModels: [model('quick'), model('deep')] },
  { id: 'writer', name: '寫手', supportedModels: [model('quick'), model('prose')] },
];

/** An AI chat store that has started. The test controls its site, sync, clock and connectivity. */
export function createHandAiChat(overrides: Partial<AiChatParts> = {}) {
  const site = createHandSite();
  const timers = createHandTimers();
  const memory = new Map<string, string>();
  const rows = new Map<string, { id: string; metadata: string }>();
  const watches = new Set<{ onChange(): void }>();
  // Does nothing until the store subscribes to connectivity. Only the newest listener is kept, so
  // a second subscriber would take `setOnline` away from the first.
  let tellOnline = (_online: boolean) => {};
  let ids = 0;

  const parts: AiChatParts = {
    http: site.http,
    timers,
    currentUser: { id: 'me', name: '王小明', avatarUrl: null },
    connectivity: {
      isOnline: () => true,
      subscribe(listener) {
        tellOnline = listener;
        return () => {};
      },
    },
    newMessageId: () => `id-${++ids}`,
    filePreviews: { revoke() {} },
    visibility: { isVisible: () => true },
    showMessageAlert() {},
    localMemory: {
      read: (key) => memory.get(key) ?? null,
      write: (key, value) => memory.set(key, value),
      keys: () => [...memory.keys()],
      forget: (key) => memory.delete(key),
    },
    modelOffer: () => ({ agents: HAND_AGENTS, models: [], thinkingLevels: [], allThinkingLevels: [] }),
    ...overrides,
  };
  const database = {
    // The SQL is ignored and `wanted` is taken as row ids. Rows come back in the order of
    // `wanted`, and an id without a row adds nothing, because `flatMap` flattens the empty array
    // away.
    getAll: async (_sql: string, wanted: string[]) => wanted.flatMap((id) => rows.get(id) ?? []),
    onChange(watch: { onChange(): void }) {
      watches.add(watch);
      return () => watches.delete(watch);
    },
  };

  const chat = createAiChatStore(parts);
  // The cast is needed because this reader has only `powerSync`, and its database only `getAll`
  // and `onChange`.
  chat.getState().start({ powerSync: () => database } as unknown as LocalChatReader);

  return {
    chat,
    state: chat.getState,
    parts,
    site,
    timers,
    setOnline: (online: boolean) => tellOnline(online),
    watchCount: () => watches.size,
    /** Puts a message row into the local table, as the sync does. */
    sync(id: string, metadata: Metadata = {}) {
      rows.set(id, { id, metadata: JSON.stringify(metadata) });
      // The row must be in the map by now, since a watch may read at once.
      for (const watch of watches) watch.onChange();
      return nextTurn();
    },
  };
}
