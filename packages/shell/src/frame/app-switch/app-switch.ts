import type { WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { SwitchMotion } from './page-switch-motion';

export interface AppSwitchState {
  shownApp: WorkspaceAppName | null;
  /** How many switches were made: each draws its app anew. */
  switches: number;
  /** The shown app plays its leave motion. */
  switchPending: boolean;
}

export interface AppSwitch {
  state: StoreApi<AppSwitchState>;
  /** The address names this app now. */
  follow(app: WorkspaceAppName | null): void;
  /** The shown app is on the screen, in `element`. */
  appShown(element: HTMLElement): void;
}

/**
 * Shows one app at a time. When the address moves to another app, the shown one first plays its leave motion. Then
 * comes the app that the address names by then, which may be the one that just left.
 */
export function createAppSwitch(firstApp: WorkspaceAppName | null, motion: SwitchMotion): AppSwitch {
  const state = createStore<AppSwitchState>(() => ({
    shownApp: firstApp,
    switches: 0,
    switchPending: false,
  }));
  let newestApp = firstApp;
  let isLeaving = false;
  let box: HTMLElement | null = null;

  const showNewest = () => {
    isLeaving = false;
    box = null;
    state.setState(({ switches }) => ({
      shownApp: newestApp,
      switches: switches + 1,
      switchPending: false,
    }));
  };

  return {
    state,
    follow(app) {
      newestApp = app;
      if (isLeaving || app === state.getState().shownApp) return;
      isLeaving = true;
      // An app that never came onto the screen, or was taken off it meanwhile, has nothing to play.
      if (!box?.isConnected) return showNewest();
      state.setState({ switchPending: true });
      motion.leave(box, showNewest);
    },
    appShown(element) {
      box = element;
      if (state.getState().switches > 0) motion.enter(element, () => {});
    },
  };
}
