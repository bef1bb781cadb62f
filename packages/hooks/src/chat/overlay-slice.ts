import type { Message } from '@velmora/core/conversation/message';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import {
  type AwaitedRow,
  type MessageTable,
  waitForLocalRows,
} from '@velmora/sync/local-chat-store/wait-for-local-rows';
import type { StateCreator } from 'zustand/vanilla';
import type { ChatParts } from './chat-parts';

/**
 * The messages that are shown before their rows have synced, because they were just sent or are replies that are being
 * streamed. Each has its own id, and `realId` is that of its row.
 */
export interface OverlaySlice {
  overlay: readonly Message[];
  /** Synced rows that are not shown while a stream replaces them. */
  hiddenMessageIds: readonly string[];
  pushOverlay(message: Message): void;
  patchOverlay(id: string, patch: Partial<Message>): void;
  /** Removes a message that was not sent, so that no row takes its place. */
  removeOverlay(id: string): void;
  /** Stores the addresses of a message's local previews, which are revoked when the message is released. */
  keepPreviews(ownerMessageId: string, urls: readonly string[]): void;
  /** Removes a message and revokes its local previews. If it has a row, the list shows that instead. */
  releaseOverlay(id: string): void;
  hideMessages(ids: readonly string[]): void;
  /** Reverts one call of `hideMessages`. */
  unhideMessages(ids: readonly string[]): void;
  /**
   * Removes the messages when their rows are in the local table. Resolves when they were removed, for whatever reason.
   */
  scheduleOverlayCleanup(
    tempIds: readonly string[],
    targets: readonly AwaitedRow[],
    table: MessageTable,
  ): Promise<void>;
}

/** What a store must have to use this slice. */
export interface OverlayHost {
  localChatStore(): LocalChatReader | null;
}

export function createOverlaySlice({
  filePreviews,
}: Pick<ChatParts, 'filePreviews'>): StateCreator<OverlaySlice & OverlayHost, [], [], OverlaySlice> {
  const previews = new Map<string, string[]>();

  return (set, get, store) => {
    const holds = (id: string) => get().overlay.some((message) => message.id === id);
    const drop = (id: string) => set({ overlay: get().overlay.filter((message) => message.id !== id) });

    return {
      overlay: [],
      hiddenMessageIds: [],

      pushOverlay: (message) => set({ overlay: [...get().overlay, message] }),

      patchOverlay(id, patch) {
        if (!holds(id)) return;
        set({
          overlay: get().overlay.map((message) => (message.id === id ? { ...message, ...patch } : message)),
        });
      },

      removeOverlay(id) {
        if (!holds(id)) return;
        // A message with a `realId` stays in the message list until that has read the row, but this one has no row.
        get().patchOverlay(id, { realId: '' });
        drop(id);
      },

      keepPreviews(ownerMessageId, urls) {
        if (urls.length > 0) previews.set(ownerMessageId, [...(previews.get(ownerMessageId) ?? []), ...urls]);
      },

      releaseOverlay(id) {
        for (const url of previews.get(id) ?? []) filePreviews.revoke(url);
        previews.delete(id);
        if (holds(id)) drop(id);
      },

      hideMessages(ids) {
        if (ids.length > 0) set({ hiddenMessageIds: [...get().hiddenMessageIds, ...ids] });
      },

      unhideMessages(ids) {
        if (ids.length === 0) return;
        // Two streams may hide the same row, so only one entry for each id is removed.
        const remaining = new Set(ids);
        set({ hiddenMessageIds: get().hiddenMessageIds.filter((id) => !remaining.delete(id)) });
      },

      async scheduleOverlayCleanup(tempIds, targets, table) {
        // A row may never arrive. The wait then ends when the messages are removed for another reason.
        const removal = new AbortController();
        const abortIfGone = () => {
          if (!tempIds.some(holds)) removal.abort();
        };
        const unsubscribe = store.subscribe(abortIfGone);
        abortIfGone();

        try {
          await waitForLocalRows(get().localChatStore()?.powerSync() ?? null, targets, table, removal.signal);
        } catch (error) {
          console.warn('[chat] the rows of a sent message could not be read:', error);
        }
        unsubscribe();
        for (const id of tempIds) get().releaseOverlay(id);
      },
    };
  };
}
