import type { KeptViewKeeper } from '../custom-table/kept-views/create-kept-views';
import type { KeptViews } from '../custom-table/kept-views';
import { lazyKeptViews, warnKeptViewsNotLoaded } from './lazy-kept-views';

export interface KeptViewKeepers {
  /** Loads the keeper when the returned views are first used, at the latest when `schedule` runs its work. */
  open(load: () => Promise<KeptViewKeeper>, schedule: (work: () => void) => void): KeptViews;
  /** Ends every keeper for good, also one that is still loading. */
  stop(): void;
}

/** The keepers of one page, so that a sign-out can end them before the store is emptied. */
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
          // Callers that waited for the keeper would otherwise make it write into the emptied store.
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
