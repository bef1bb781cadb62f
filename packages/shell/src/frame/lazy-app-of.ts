import { lazy, type ComponentType } from 'react';
import type { WorkspaceAppEntry } from '../services/services';

/** Loaded code stays for every later opening of the app. */
const LOADED_APPS = new WeakMap<WorkspaceAppEntry, ComponentType>();

const NothingDrawn = () => null;

/** The entry's app, whose code loads when it is first drawn. */
export function lazyAppOf(entry: WorkspaceAppEntry): ComponentType {
  const loaded = LOADED_APPS.get(entry);
  if (loaded) return loaded;

  const App = lazy(async () => {
    try {
      return await entry.load();
    } catch (error) {
      // Forgotten, so that the next opening tries again.
      LOADED_APPS.delete(entry);
      console.error('The Workspace App could not be opened.', error);
      return { default: NothingDrawn };
    }
  });
  LOADED_APPS.set(entry, App);
  return App;
}
