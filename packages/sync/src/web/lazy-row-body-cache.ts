import { beginWhenReady } from '@velmora/core/async/begin-when-ready';
import { UNKNOWN_BODIES_MARK } from '@velmora/core/custom-data/row-body-copy';
import type { RowBodyCache } from '../custom-table/row-body-cache';

/** A cache without any row bodies. */
const NOTHING: RowBodyCache = {
  read: async () => null,
  write: async () => {},
  append: async () => {},
  forget: async () => {},
  mark: async () => UNKNOWN_BODIES_MARK,
  watchMark: () => () => {},
};

/**
 * A cache of row bodies whose code is loaded with the first call. After it was stopped, it behaves like an empty one,
 * so that a row that is still open does not write into a store that is about to be cleared.
 */
export function createLazyRowBodyCache(load: () => Promise<RowBodyCache>): {
  cache: RowBodyCache;
  stop(): void;
} {
  let loading: Promise<RowBodyCache> | null = null;
  let stopped = false;

  const loaded = async (): Promise<RowBodyCache> => {
    if (stopped) return NOTHING;
    loading ??= load().catch((error: unknown) => {
      loading = null;
      throw error;
    });
    const cache = await loading;
    return stopped ? NOTHING : cache;
  };

  return {
    stop() {
      stopped = true;
    },

    cache: {
      read: async (...given) => (await loaded()).read(...given),
      write: async (...given) => (await loaded()).write(...given),
      append: async (...given) => (await loaded()).append(...given),
      forget: async (...given) => (await loaded()).forget(...given),

      async mark(...given) {
        try {
          return await (await loaded()).mark(...given);
        } catch (error) {
          console.warn("[sync] a table's bodies mark could not be read:", error);
          return UNKNOWN_BODIES_MARK;
        }
      },

      watchMark: (...given) =>
        beginWhenReady(
          loaded(),
          (cache) => cache.watchMark(...given),
          (error) => console.warn('[sync] the bodies marks could not be loaded:', error),
        ),
    },
  };
}
