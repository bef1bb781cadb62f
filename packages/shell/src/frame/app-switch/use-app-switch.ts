/*
 * Connects the app switch to React: the address goes in through an effect, and the shown app comes
 * back out of the store. The result can therefore lag behind `app` while a leave animation runs.
 */
import type { WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createAppSwitch, type AppSwitch } from './app-switch';
import type { SwitchMotion } from './page-switch-motion';

export interface ShownApp extends Pick<AppSwitch, 'appShown'> {
  shownApp: WorkspaceAppName | null;
  /** The React key of the app's host. */
  appKey: string;
  switchPending: boolean;
}

/** Returns the app to draw while the address belongs to `app`. */
export function useAppSwitch(
  app: WorkspaceAppName | null,
  createMotion: () => SwitchMotion,
  atOnce: boolean,
): ShownApp {
  // Created once per component. Later values of `app` arrive through `follow`, and a later
  // `createMotion` is ignored.
  const [{ state, follow, appShown }] = useState(() => createAppSwitch(app, createMotion()));
  const { shownApp, switches, switchPending } = useStore(state);
  const latestAtOnce = useLatest(atOnce);
  // `atOnce` is read when the effect runs, so it applies to the address change that caused it.
  useEffect(() => follow(app, latestAtOnce.read()), [app, follow, latestAtOnce]);
  // The count makes the key new even if the same app returns: `board:0` becomes `board:1`, and
  // React draws it from scratch.
  return { shownApp, appKey: `${shownApp}:${switches}`, switchPending, appShown };
}
