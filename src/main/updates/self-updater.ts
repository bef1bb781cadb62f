import type { Off } from '../desktop-shell/desktop-shell';

/**
 * The functions of a self-updater that the program uses. It reads a list of builds from the web and downloads newer
 * ones.
 */
export interface SelfUpdater {
  /** `installsOnQuit` is whether it installs a downloaded build by itself when the program quits. */
  configure(options: { feedAddress: string; installsOnQuit: boolean }): void;
  /** Returns the newer build, whose download then starts by itself, or null. */
  check(): Promise<{ version: string } | null>;
  /** Called for each finished download. In a signed program, only for downloads with the program's own signature. */
  onDownloaded(listener: (download: UpdateDownload) => void): Off;
  onError(listener: (error: unknown) => void): Off;
  /** macOS: ends the program and opens the new build. */
  quitAndInstall(): void;
  /** Windows: starts the downloaded installer, which shows its progress. Returns whether it started. */
  install?(options: { reopen: boolean }): boolean;
}

export interface UpdateDownload {
  readonly version: string;
  readonly file: string;
  /** The file's SHA-512 in base64, as listed with the build. */
  readonly sha512: string | undefined;
}
