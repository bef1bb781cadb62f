import { useEffect, useState } from 'react';
import { whenIdle } from './when-idle';

/**
 * A part of the shell that stays out of the first load. It is fetched when the page is idle, so that no first
 * press waits for it, or at once when it is needed earlier. Null until then. `load` must not change between draws.
 */
export function useLatePart<Module>(load: () => Promise<Module>, isNeeded: boolean): Module | null {
  const [loaded, setLoaded] = useState<Module | null>(null);

  useEffect(() => {
    if (loaded) return;
    let isCurrent = true;
    const fetchPart = () => {
      if (!isCurrent) return;
      load().then(
        (module) => isCurrent && setLoaded(module),
        (error: unknown) => console.error('A part of the shell could not be loaded.', error),
      );
    };
    if (isNeeded) fetchPart();
    else whenIdle(fetchPart);
    return () => void (isCurrent = false);
  }, [load, isNeeded, loaded]);

  return loaded;
}
