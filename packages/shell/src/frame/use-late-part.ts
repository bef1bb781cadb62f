import { useEffect, useState } from 'react';
import { whenIdle } from './when-idle';

/** A screen that is opened again has its parts from the first draw on. */
const LOADED = new WeakMap<() => Promise<unknown>, unknown>();

/**
 * A part of a screen that stays out of the first load. It is fetched when the page is idle, so that no first
 * press waits for it, or at once when it is needed earlier. Null until then. `load` must not change between draws.
 */
export function useLatePart<Module>(load: () => Promise<Module>, isNeeded: boolean): Module | null {
  const [loaded, setLoaded] = useState<Module | null>(() => (LOADED.get(load) as Module | undefined) ?? null);

  useEffect(() => {
    if (loaded) return;
    let isCurrent = true;
    const fetchPart = () => {
      if (!isCurrent) return;
      load().then(
        (module) => {
          LOADED.set(load, module);
          if (isCurrent) setLoaded(module);
        },
        (error: unknown) => console.error('A part of the screen could not be loaded.', error),
      );
    };
    if (isNeeded) fetchPart();
    else whenIdle(fetchPart);
    return () => void (isCurrent = false);
  }, [load, isNeeded, loaded]);

  return loaded;
}
