import type { ReadyUpdate, UpdateWay } from '../../shared/ready-update';
import type { UpdateDownload } from './self-updater';

/** How an update is installed on one system. */
export interface UpdateInstallation {
  /** Whether the self-updater installs it by itself when the program quits. */
  readonly installsOnQuitByItself: boolean;
  /** How the build that is being downloaded will be installed. */
  wayWhileDownloading(): UpdateWay;
  /** Handles a finished download, and calls `report` when it is ready. */
  whenDownloaded(download: UpdateDownload, report: (update: ReadyUpdate) => void): void;
  /** If the file of the ready update no longer exists, forgets the update and returns true. */
  forgetIfGone(): boolean;
  /**
   * Installs the ready update and ends the program, so that the new build opens. Returns whether that has started.
   */
  restart(): Promise<boolean>;
}
