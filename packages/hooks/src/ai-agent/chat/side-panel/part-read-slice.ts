import { NEEDS_CONNECTION } from '@velmora/core/ai-agent/needs-connection';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { readWhenOnline } from '@velmora/core/platform/read-when-online';
import type { StateCreator } from 'zustand/vanilla';
import type { RetryableReader } from '../visit/read-retries';

/** Common to the stores of those parts of the Side Panel that read from the site. */
export interface PartReadSlice extends RetryableReader {
  /** The conversation that was read last. */
  conversationId: string | null;
  loading: boolean;
  failed: boolean;
  needsConnection: boolean;
  /** Values of the same conversation stay visible while they are read again, and if that fails. */
  load(conversationId: string): Promise<void>;
  /** Must be called when the part is no longer shown. */
  leave(): void;
}

export function createPartReadSlice<Shown extends object>(
  connectivity: Connectivity,
  /** `read` returns null if it fails. */
  part: { nothing: Shown; read(conversationId: string): Promise<Partial<Shown> | null> },
): StateCreator<PartReadSlice> {
  // Reads are numbered, so that only the newest one changes the store.
  let latest = 0;
  let latestWhenLeft = 0;
  let mustRetry = false;

  return (set, get) => ({
    conversationId: null,
    loading: false,
    failed: false,
    needsConnection: false,

    async load(conversationId) {
      const read = ++latest;
      mustRetry = false;
      const cleared = conversationId === get().conversationId ? {} : part.nothing;
      set({ ...cleared, conversationId, loading: true, failed: false, needsConnection: false });

      const answer = await readWhenOnline(connectivity, () => part.read(conversationId));
      if (read !== latest) return;
      // A read that began before the part was left is not repeated.
      mustRetry = read > latestWhenLeft && (answer === null || answer === NEEDS_CONNECTION);
      if (answer === NEEDS_CONNECTION) set({ loading: false, needsConnection: true });
      else set({ ...answer, loading: false, failed: answer === null });
    },

    async retryRead() {
      const { conversationId, load } = get();
      if (mustRetry && conversationId !== null) await load(conversationId);
    },

    needsRetry: () => mustRetry,
    leave() {
      mustRetry = false;
      latestWhenLeft = latest;
    },
  });
}
