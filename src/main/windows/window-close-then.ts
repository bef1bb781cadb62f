import type { ShellWindow } from '../desktop-shell/desktop-shell';

/** Closes every window and then runs one step, unless a page with unsaved changes stays open. */
export interface WindowCloseThen {
  closeWindowsThen(step: () => void): void;
  /** Must be called when a window stays open. The step is then cancelled. */
  stayed(): void;
  closed(window: ShellWindow): void;
}

export function createWindowCloseThen(windows: () => readonly ShellWindow[]): WindowCloseThen {
  let underWay: { readonly step: () => void; readonly waitsFor: Set<ShellWindow> } | undefined;

  return {
    closeWindowsThen(step) {
      const open = windows();
      if (open.length === 0) {
        step();
        return;
      }
      underWay = { step, waitsFor: new Set(open) };
      for (const window of open) window.close();
    },
    stayed() {
      underWay = undefined;
    },
    closed(window) {
      if (!underWay?.waitsFor.delete(window) || underWay.waitsFor.size > 0) return;
      const { step } = underWay;
      underWay = undefined;
      step();
    },
  };
}
