import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useContext, useEffect, useState } from 'react';
import { NOT_LOADED_WORDS } from '../../screens/not-loaded';
import { ShellServicesContext } from '../../services/shell-services-context';
import { whenIdle } from '@velmora/core/web/when-idle';

/** A screen that is opened again has its parts from the first draw on. */
const LOADED = new WeakMap<() => Promise<unknown>, unknown>();

/**
 * A part of a screen that stays out of the first load. It is fetched when the page is idle, so that no first
 * press waits for it, or at once when it is needed earlier. Null until then. `load` must not change between draws.
 *
 * If it is needed and does not load, a toast says so, and `giveUp` closes whatever was waiting to be drawn.
 */
export function useLatePart<Module>(
  load: () => Promise<Module>,
  isNeeded: boolean,
  giveUp?: () => void,
): Module | null {
  const services = useContext(ShellServicesContext);
  return useLateLoad(load, isNeeded, () => {
    services?.workspace.toast.show({
      title: NOT_LOADED_WORDS.line,
      tone: 'warning',
      action: { label: NOT_LOADED_WORDS.reload, run: () => services.reload() },
    });
    giveUp?.();
  });
}

/** Like `useLatePart`, for a part that has a place of its own: on "failed", draw `NotLoaded` there. */
export function useLateArea<Module>(
  load: () => Promise<Module>,
  isNeeded: boolean,
): Module | 'failed' | null {
  const [hasFailed, setFailed] = useState(false);
  return useLateLoad(load, isNeeded, () => setFailed(true)) ?? (hasFailed ? 'failed' : null);
}

function useLateLoad<Module>(load: () => Promise<Module>, isNeeded: boolean, onMissed: () => void) {
  const [loaded, setLoaded] = useState<Module | null>(() => (LOADED.get(load) as Module | undefined) ?? null);
  const missed = useLatest(onMissed);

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
        (error: unknown) => {
          console.error('A part of the screen could not be loaded.', error);
          if (isCurrent && isNeeded) missed.read()();
        },
      );
    };
    if (isNeeded) fetchPart();
    else whenIdle(fetchPart);
    return () => void (isCurrent = false);
  }, [load, isNeeded, loaded, missed]);

  return loaded;
}
