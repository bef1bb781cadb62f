import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { OverlayHost } from '../../../chat/overlay-slice';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiSliceCreator } from './ai-chat-state';

export interface AiConnectivitySlice extends OverlayHost {
  online: boolean;
  /** Whether a visit has opened the local database. */
  hasDatabase: boolean;
  /** Called by each visit when the local database is open. */
  start(reader: LocalChatReader): void;
  /** Stops following the connectivity. `reader` is kept for streams that end later. */
  dispose(): void;
}

export function createAiConnectivitySlice({
  connectivity,
}: AiChatParts): AiSliceCreator<AiConnectivitySlice> {
  let keptReader: LocalChatReader | null = null;
  let unsubscribe: (() => void) | null = null;

  return (set) => ({
    online: connectivity.isOnline(),
    hasDatabase: false,
    localChatStore: () => keptReader,

    start(reader) {
      keptReader = reader;
      set({ hasDatabase: true });
      if (unsubscribe) return;
      unsubscribe = connectivity.subscribe((online) => set({ online }));
      set({ online: connectivity.isOnline() });
    },

    dispose() {
      unsubscribe?.();
      unsubscribe = null;
    },
  });
}
