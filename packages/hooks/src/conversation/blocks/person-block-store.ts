/*
 * Keeps which members the person has blocked and which of their messages are shown anyway.
 * Blocking only sends a request; the blocked ids are read from the local chat store, by the
 * function given to `readDuringVisit`.
 */
import { blockPerson } from '@velmora/core/conversation/blocks/person-block-requests';
import { readBlockedIds } from '@velmora/sync/conversation/read-blocked-ids';
import { PERSON_BLOCK_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ChatParts } from '../../chat/chat-parts';
import { readDuringVisit, type VisitStore } from '../visit/visit-store';

export interface PersonBlockState extends VisitStore {
  blockedIds: ReadonlySet<string>;
  /** The messages of blocked members that the person has chosen to see during this visit. */
  revealedIds: ReadonlySet<string>;
  reveal(messageId: string): void;
  /** `blockedIds` changes when the row of the block has synced. */
  block(userId: string): Promise<void>;
}

export type PersonBlockStore = StoreApi<PersonBlockState>;

export function createPersonBlockStore({
  http,
  currentUser,
}: Pick<ChatParts, 'http' | 'currentUser'>): PersonBlockStore {
  return createStore<PersonBlockState>()((set, get) => ({
    blockedIds: new Set(),
    revealedIds: new Set(),
    // Copies the set, because zustand compares by reference and a selector would not notice an id
    // added to the old set.
    reveal: (messageId) => set({ revealedIds: new Set(get().revealedIds).add(messageId) }),
    block: (userId) => blockPerson(http, userId),
    ...readDuringVisit(PERSON_BLOCK_TABLES, async (reader) => {
      // The whole set is replaced, so an id that is no longer read as blocked disappears too.
      set({ blockedIds: new Set(await readBlockedIds(reader.queryBuilder(), currentUser.id)) });
    }),
  }));
}
