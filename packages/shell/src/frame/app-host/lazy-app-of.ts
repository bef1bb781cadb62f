import { lazy, memo, type ComponentType } from 'react';
import { logError } from '@velmora/core/http/log-error';
import type { WorkspaceAppEntry } from '../../services/services';

export interface LazyApp {
  /** Its code loads when it is first drawn. */
  App: ComponentType;
  /** Settles when the app can be drawn. */
  loaded: Promise<void>;
}

/** Distinguishes an app whose code could not be loaded from one that threw an error. */
export class AppNotLoadedError extends Error {
  override readonly name = 'AppNotLoadedError';
}

/** Loaded code is kept for every later opening of the app. */
const LOADED_APPS = new WeakMap<WorkspaceAppEntry, LazyApp>();

export function lazyAppOf(entry: WorkspaceAppEntry): LazyApp {
  const known = LOADED_APPS.get(entry);
  if (known) return known;

  const { promise: loaded, resolve: tellLoaded } = Promise.withResolvers<void>();
  const App = lazy(async () => {
    try {
      return { default: await loadApp(entry) };
    } catch (error) {
      // Removed, so that the next opening tries again.
      LOADED_APPS.delete(entry);
      logError('The Workspace App could not be opened.', error);
      throw new AppNotLoadedError('The code of the app did not load.', { cause: error });
    } finally {
      tellLoaded();
    }
  });
  // Memoized, because otherwise every render of the shell, such as when the rail is expanded, would render the whole
  // app.
  const made = { App: memo(App), loaded };
  LOADED_APPS.set(entry, made);
  return made;
}

/**
 * Loads an app's code early, so that the app is drawn together with the shell. If this fails, the code is loaded when
 * the app is opened.
 */
export async function loadAppAhead(entry: WorkspaceAppEntry): Promise<void> {
  const App = await loadApp(entry).catch(() => null);
  if (App && !LOADED_APPS.has(entry)) LOADED_APPS.set(entry, { App: memo(App), loaded: Promise.resolve() });
}

async function loadApp(entry: WorkspaceAppEntry): Promise<ComponentType> {
  const [app, { withQueryCache }] = await Promise.all([entry.load(), import('../../services/query-cache')]);
  return withQueryCache(app.default);
}
