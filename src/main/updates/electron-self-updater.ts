import { basename } from 'node:path';
import type { NsisUpdater, UpdateDownloadedEvent } from 'electron-updater';
import type { SelfUpdater } from './self-updater';

/**
 * Creates the self-updater of an installed program. If the program is signed, it only accepts downloads with the same
 * signature.
 */
export async function createElectronSelfUpdater(): Promise<SelfUpdater> {
  const { autoUpdater } = await import('electron-updater');
  // No log is needed, because errors are reported as events.
  autoUpdater.logger = null;

  return {
    configure({ feedAddress, installsOnQuit }) {
      autoUpdater.setFeedURL({ provider: 'generic', url: feedAddress, useMultipleRangeRequest: false });
      autoUpdater.autoDownload = true;
      autoUpdater.autoInstallOnAppQuit = installsOnQuit;
    },
    async check() {
      const result = await autoUpdater.checkForUpdates();
      // Errors can be ignored here, because the finished download or its error is also reported as an event.
      result?.downloadPromise?.catch(() => {});
      return result?.isUpdateAvailable ? { version: result.updateInfo.version } : null;
    },
    onDownloaded(listener) {
      const handle = (event: UpdateDownloadedEvent) =>
        listener({ version: event.version, file: event.downloadedFile, sha512: checksumOf(event) });
      autoUpdater.on('update-downloaded', handle);
      return () => void autoUpdater.off('update-downloaded', handle);
    },
    onError(listener) {
      autoUpdater.on('error', listener);
      return () => void autoUpdater.off('error', listener);
    },
    quitAndInstall: () => autoUpdater.quitAndInstall(),
    ...('install' in autoUpdater && {
      install: ({ reopen }: { reopen: boolean }) => (autoUpdater as NsisUpdater).install(false, reopen),
    }),
  };
}

function checksumOf({ files, downloadedFile }: UpdateDownloadedEvent): string | undefined {
  const named = files.find((file) => basename(decodeURIComponent(file.url)) === basename(downloadedFile));
  return (named ?? files[0])?.sha512;
}
