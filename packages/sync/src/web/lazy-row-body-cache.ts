import { beginWhenReady } from '@velmora/core/async/begin-when-ready';
import { UNKNOWN_BODIES_MARK } from '@velmora/core/custom-data/row-body-copy';
import type { RowBodyCache } from '../custom-table/row-body-cache';

/** The row bodies of a device that holds none. */
const NOTHING: RowBodyCache = {
  read: async () => null,
  write: async () => {},
  append: async () => {},
  forget: async () => {},
  mark: async () => UNKNOWN_BODIES_MARK,
  watchMark: () => () => {},
};

/**
 * Row bodies that are loaded with the first call. Once stopped, every call is answered as by a device that
 * holds nothing, so that a row still open writes nothing into a store about to be emptied.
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
