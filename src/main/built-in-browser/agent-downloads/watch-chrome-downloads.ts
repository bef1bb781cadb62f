/*
 * Passes Chrome's events about new targets and downloads on to the Agent Downloads, and cancels in
 * Chrome what they decide to cancel. The listeners are registered before the command that switches
 * the download events on, so that none is missed.
 */
import type { CdpConnection } from '../chrome/cdp-connection';
import type { TargetInfo } from '../chrome/target-info';
import { removeWhenFree } from '../../files/when-free';
import type { AgentDownloads } from './agent-downloads';

interface DownloadProgress {
  guid: string;
  state: 'inProgress' | 'completed' | 'canceled';
  filePath?: string;
}

/** Reports each download that begins in this run of Chrome to the Agent Downloads. */
export async function watchChromeDownloads(
  connection: CdpConnection,
  downloads: Pick<AgentDownloads, 'opened' | 'began'>,
  isTab: (frameId: string) => boolean,
): Promise<void> {
  // Holds a download's guid from its cancelling until its final progress event, which takes it out
  // again.
  const cancelled = new Set<string>();

  connection.on<{ targetInfo: TargetInfo }>('Target.targetCreated', ({ targetInfo }) => {
    const { openerId, targetId } = targetInfo;
    if (openerId !== undefined) downloads.opened(openerId, targetId);
  });
  // A frame that is no tab itself is reported as null, as its page is not known here.
  connection.on<{ frameId: string; guid: string }>('Browser.downloadWillBegin', ({ frameId, guid }) =>
    downloads.began(isTab(frameId) ? frameId : null, () => {
      cancelled.add(guid);
      connection.send('Browser.cancelDownload', { guid }).catch(() => {});
    }),
  );
  connection.on<DownloadProgress>('Browser.downloadProgress', ({ guid, state, filePath }) => {
    if (state === 'inProgress' || !cancelled.delete(guid)) return;
    // A small file can be complete before the cancel reaches Chrome.
    if (state === 'completed' && filePath) removeWhenFree(filePath).catch(() => {});
  });
  await connection.send('Browser.setDownloadBehavior', { behavior: 'default', eventsEnabled: true });
}
