import type { ReadyUpdate, UpdateWay } from '../../shared/ready-update';

/** The result of a check for a newer build. */
export type UpdateCheck =
  | { readonly kind: 'latest' }
  | { readonly kind: 'downloading'; readonly version: string; readonly way: UpdateWay }
  | { readonly kind: 'ready'; readonly update: ReadyUpdate }
  | { readonly kind: 'failed' };

/** Keeps an installed program up to date. */
export interface DesktopUpdate {
  /** Whether this program can look for a newer build. */
  readonly canCheck: boolean;
  checkNow(): Promise<UpdateCheck>;
  readyUpdate(): ReadyUpdate | null;
  /** Closes every window and opens the new build. Does nothing if no update is ready. */
  restartNow(): void;
  /**
   * True while the windows are closed for a restart that may still fail. The program must not quit then, although no
   * window is open.
   */
  isRestarting(): boolean;
  /** Ends the regular check. */
  stop(): void;
}

/** Used until the updates have started, and if the program cannot replace itself. */
export const NO_UPDATES: DesktopUpdate = {
  canCheck: false,
  checkNow: () => Promise.resolve({ kind: 'failed' }),
  readyUpdate: () => null,
  restartNow: () => {},
  isRestarting: () => false,
  stop: () => {},
};
