import type { KeptViewKeeper } from '../custom-table/kept-views/create-kept-views';
import type { KeptViews } from '../custom-table/kept-views';
import { lazyKeptViews, warnKeptViewsNotLoaded } from './lazy-kept-views';

export interface KeptViewKeepers {
  /**
   * Loads the code for stored views when the returned object is first used, or at the latest when `schedule` runs its
   * work.
   */
  open(load: () => Promise<KeptViewKeeper>, schedule: (work: () => void) => void): KeptViews;
  /** Stops all of them permanently, even one that is still loading. */
  stop(): void;
}

/** Manages the stored views of one page, so that a sign-out can stop them before the store is cleared. */
export function createKeptViewKeepers(): KeptViewKeepers {
  const running = new Set<KeptViewKeeper>();
  let stops = 0;

  return {
    open(load, schedule) {
      const stopsBefore = stops;
      let loading: Promise<KeptViewKeeper> | null = null;

      const loadAndStart = async () => {
        if (stops !== stopsBefore) throw new Error('The kept views were stopped.');
        const keeper = await load();
        if (stops === stopsBefore) {
          running.add(keeper);
          keeper.start();
        } else {
          // Otherwise, callers that were waiting could still write into the cleared store.
          keeper.stop();
        }
        return keeper;
      };
      const keeper = () => {
        loading ??= loadAndStart().catch((error: unknown) => {
          loading = null;
          throw error;
        });
        return loading;
      };

      schedule(() => void (stops === stopsBefore && keeper().catch(warnKeptViewsNotLoaded)));
      return lazyKeptViews(keeper);
    },

    stop() {
      stops += 1;
      for (const keeper of running) keeper.stop();
      running.clear();
    },
  };
}
