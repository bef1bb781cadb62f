import type { Off } from '../desktop-shell';

export interface ShellEvent<Told extends unknown[]> {
  on(listener: (...told: Told) => void): Off;
  tell(...told: Told): void;
  isHeard(): boolean;
}

export function createEvent<Told extends unknown[] = []>(): ShellEvent<Told> {
  // Replaced, never changed in place: a listener may take itself off while the list is walked.
  let listeners: ((...told: Told) => void)[] = [];
  return {
    on(listener) {
      const own = (...told: Told) => listener(...told);
      listeners = [...listeners, own];
      return () => {
        listeners = listeners.filter((entry) => entry !== own);
      };
    },
    tell(...told) {
      for (const listener of listeners) listener(...told);
    },
    isHeard: () => listeners.length > 0,
  };
}

/** Runs `tell` with a way to stop what happens, and answers whether anybody took it. */
export function isPrevented(tell: (prevent: () => void) => void): boolean {
  let prevented = false;
  tell(() => {
    prevented = true;
  });
  return prevented;
}
