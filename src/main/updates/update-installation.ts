import type { ReadyUpdate, UpdateWay } from '../../shared/ready-update';
import type { UpdateDownload } from './self-updater';

/** How one system puts a new build in the program's place. */
export interface UpdateInstallation {
  /** Whether the self-updater does it by itself when the program quits. */
  readonly installsOnQuitByItself: boolean;
  /** The way that a download under way will take. */
  wayWhileDownloading(): UpdateWay;
  /** Takes a finished download, and reports it once it is ready. */
  whenDownloaded(download: UpdateDownload, report: (update: ReadyUpdate) => void): void;
  /** Forgets the ready update if its file is gone, and returns whether it did. */
  forgetIfGone(): boolean;
  /** Puts the ready update in place and ends the program, so that the new build opens. Returns whether that began. */
  restart(): Promise<boolean>;
}
