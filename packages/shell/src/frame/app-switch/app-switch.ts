import type { WorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { SwitchMotion } from './page-switch-motion';

export interface AppSwitchState {
  shownApp: WorkspaceAppName | null;
  /** The number of switches so far. Each of them draws its app from scratch. */
  switches: number;
  /** Whether the leave animation of the shown app is running. */
  switchPending: boolean;
}

export interface AppSwitch {
  state: StoreApi<AppSwitchState>;
  /** Must be called when the address belongs to another app. With `atOnce`, the shown one has no leave animation. */
  follow(app: WorkspaceAppName | null, atOnce?: boolean): void;
  /** Must be called when the shown app is on the screen, in `element`. */
  appShown(element: HTMLElement): void;
}

/**
 * Shows one app at a time. When the address changes to another app, the shown one first plays its leave animation.
 * Then the app of the current address appears, which may again be the one that has just left.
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
    follow(app, atOnce = false) {
      newestApp = app;
      if (isLeaving || app === state.getState().shownApp) return;
      isLeaving = true;
      // An app that was never on the screen, or is no longer there, has nothing to animate.
      if (atOnce || !box?.isConnected) return showNewest();
      state.setState({ switchPending: true });
      motion.leave(box, showNewest);
    },
    appShown(element) {
      box = element;
      if (state.getState().switches > 0) motion.enter(element, () => {});
    },
  };
}
