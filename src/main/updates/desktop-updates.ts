import type { ReadyUpdate, UpdateWay } from '../../shared/ready-update';

/** What a check for a newer build found. */
export type UpdateCheck =
  | { readonly kind: 'latest' }
  | { readonly kind: 'downloading'; readonly version: string; readonly way: UpdateWay }
  | { readonly kind: 'ready'; readonly update: ReadyUpdate }
  | { readonly kind: 'failed' };

/** Keeps an installed program current. */
export interface DesktopUpdate {
  /** Whether this program can look for a newer build at all. */
  readonly canCheck: boolean;
  checkNow(): Promise<UpdateCheck>;
  readyUpdate(): ReadyUpdate | null;
  /** Closes every window and opens the new build; does nothing without a ready update. */
  restartNow(): void;
  /** True while the windows are closed for a restart that may still fail: the program must not quit for that. */
  isRestarting(): boolean;
  /** Ends the periodic check. */
  stop(): void;
}

/** Of a program that cannot replace itself. */
export const NO_UPDATES: DesktopUpdate = {
  canCheck: false,
  checkNow: () => Promise.resolve({ kind: 'failed' }),
  readyUpdate: () => null,
  restartNow: () => {},
  isRestarting: () => false,
  stop: () => {},
};

/** The Desktop Update in force: none until the launch has started it. */
export interface DesktopUpdates<Parts> {
  current(): DesktopUpdate;
  start(parts: Parts): Promise<void>;
}

export function createDesktopUpdates<Parts>(
  startDesktopUpdates: (parts: Parts) => Promise<DesktopUpdate>,
): DesktopUpdates<Parts> {
  let current = NO_UPDATES;
  return {
    current: () => current,
    async start(parts) {
      current = await startDesktopUpdates(parts);
    },
  };
}
