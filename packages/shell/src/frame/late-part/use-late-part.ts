import { logError } from '@velmora/core/http/log-error';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useContext, useEffect, useLayoutEffect, useState } from 'react';
import { NOT_LOADED_WORDS } from '../../screens/not-loaded';
import { ShellServicesContext } from '../../services/shell-services-context';
import { whenIdle } from '@velmora/core/web/when-idle';
import { stopWritingAhead, writeAhead } from '@velmora/core/web/write-ahead';

/** Keeps loaded parts, so that a screen that is opened again has them from its first render. */
const LOADED = new WeakMap<() => Promise<unknown>, unknown>();

/** Loads a part before it is needed, so that it is there in its first render. If this fails, its first use loads it. */
export const preloadPart = <Module>(load: () => Promise<Module>): Promise<void> =>
  load().then(
    (module) => void LOADED.set(load, module),
    () => {},
  );

/**
 * Loads a part of a screen after the screen itself. It is loaded when the page is idle, so that the first click does
 * not have to wait for it, or at once if it is needed earlier. Returns null until then. `load` must not change
 * between renders.
 *
 * If the part is needed and could not be loaded, a toast reports it, and `onFailed` must close what was waiting for it.
 */
export function useLatePart<Module>(
  load: () => Promise<Module>,
  isNeeded: boolean,
  onFailed?: () => void,
): Module | null {
  const services = useContext(ShellServicesContext);
  return useLateLoad(load, isNeeded, () => {
    services?.workspace.toast.show({
      title: NOT_LOADED_WORDS.line,
      tone: 'warning',
      action: { label: NOT_LOADED_WORDS.reload, run: () => services.reload() },
    });
    onFailed?.();
  });
}

/** Like `useLatePart`, for a dialog in which the person writes. Its first text box takes what they type until then. */
export function useLateDialog<Module>(
  load: () => Promise<Module>,
  isOpen: boolean,
  onFailed: () => void,
): Module | null {
  const late = useLatePart(load, isOpen, () => {
    stopWritingAhead();
    onFailed();
  });
  const isAwaited = isOpen && late === null;
  useLayoutEffect(() => {
    if (isAwaited) writeAhead();
  }, [isAwaited]);
  return late;
}

/**
 * Like `useLatePart`, for a part with its own place on the screen. If this returns "failed", draw `NotLoaded` there.
 */
export function useLateArea<Module>(
  load: () => Promise<Module>,
  isNeeded: boolean,
): Module | 'failed' | null {
  const [hasFailed, setFailed] = useState(false);
  return useLateLoad(load, isNeeded, () => setFailed(true)) ?? (hasFailed ? 'failed' : null);
}

function useLateLoad<Module>(load: () => Promise<Module>, isNeeded: boolean, onFailed: () => void) {
  const [loaded, setLoaded] = useState<Module | null>(() => (LOADED.get(load) as Module | undefined) ?? null);
  const latestOnFailed = useLatest(onFailed);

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
          logError('A part of the screen could not be loaded.', error);
          if (isCurrent && isNeeded) latestOnFailed.read()();
        },
      );
    };
    if (isNeeded) fetchPart();
    else whenIdle(fetchPart);
    return () => void (isCurrent = false);
  }, [load, isNeeded, loaded, latestOnFailed]);

  return loaded;
}
