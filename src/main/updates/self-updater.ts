import type { Off } from '../desktop-shell/desktop-shell';

/** What the program uses of a self-updater: it reads a folder of update files on the web and downloads what is new. */
export interface SelfUpdater {
  /** `installsOnQuit`: whether it puts a downloaded build in place by itself when the program quits. */
  configure(options: { feedAddress: string; installsOnQuit: boolean }): void;
  /** Answers the newer build, whose download then goes on by itself, or null. */
  check(): Promise<{ version: string } | null>;
  /**
   * Told of each finished download. In a signed program, an updater reports only what carries the program's own
   * signature.
   */
  onDownloaded(listener: (download: UpdateDownload) => void): Off;
  onError(listener: (error: unknown) => void): Off;
  /** macOS: ends the program and opens the new build. */
  quitAndInstall(): void;
  /** Windows: starts the downloaded installer with its progress page. Answers whether it started. */
  install?(options: { reopen: boolean }): boolean;
}

export interface UpdateDownload {
  readonly version: string;
  readonly file: string;
  /** The file's SHA-512 in base64, as the feed names it. */
  readonly sha512: string | undefined;
}
