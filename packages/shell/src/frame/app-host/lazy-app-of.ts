import { lazy, memo, type ComponentType } from 'react';
import type { WorkspaceAppEntry } from '../../services/services';

export interface LazyApp {
  /** Its code loads when it is first drawn. */
  App: ComponentType;
  /** Settles once the app can be drawn. */
  loaded: Promise<void>;
}

/** Tells an app whose code did not load from one that threw. */
export class AppNotLoadedError extends Error {
  override readonly name = 'AppNotLoadedError';
}

/** Loaded code stays for every later opening of the app. */
const LOADED_APPS = new WeakMap<WorkspaceAppEntry, LazyApp>();

export function lazyAppOf(entry: WorkspaceAppEntry): LazyApp {
  const known = LOADED_APPS.get(entry);
  if (known) return known;

  const { promise: loaded, resolve: tellLoaded } = Promise.withResolvers<void>();
  const App = lazy(async () => {
    try {
      return { default: await loadApp(entry) };
    } catch (error) {
      // Forgotten, so that the next opening tries again.
      LOADED_APPS.delete(entry);
      console.error('The Workspace App could not be opened.', error);
      throw new AppNotLoadedError('The code of the app did not load.', { cause: error });
    } finally {
      tellLoaded();
    }
  });
  // Each draw of the shell, as when the rail unfolds, would otherwise draw the whole app.
  const made = { App: memo(App), loaded };
  LOADED_APPS.set(entry, made);
  return made;
}

/**
 * Loads an app's code ahead, so that the app is drawn together with the shell. After a failure it is loaded when it is
 * opened.
 */
export async function loadAppAhead(entry: WorkspaceAppEntry): Promise<void> {
  const App = await loadApp(entry).catch(() => null);
  if (App && !LOADED_APPS.has(entry)) LOADED_APPS.set(entry, { App: memo(App), loaded: Promise.resolve() });
}

async function loadApp(entry: WorkspaceAppEntry): Promise<ComponentType> {
  const [app, { withQueryCache }] = await Promise.all([entry.load(), import('../../services/query-cache')]);
  return withQueryCache(app.default);
}
