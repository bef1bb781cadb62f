import type { PageBodySource, ReadPageFromSite } from '@velmora/core/document/page-body-source';
import type { LoadedPageBody } from '@velmora/core/document/page-requests';
import { earlyIds } from '@velmora/core/http/early-ids';
import { failureOf } from '@velmora/core/http/request-failures';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';
import { readAtEachChange } from '../local-workspace-store/read-at-each-change';
import type { KeptOfflinePages } from './kept-offline-pages';
import { type DeviceBody, readDeviceBody, readNewLogRows } from './page-body-reads';

/** The page stays blank for at most this long before the body is requested from the site. */
export const FIRST_SYNC_WAIT_MS = 1500;

export interface LocalPageBodyParts {
  rows: WorkspaceDatabase;
  kept: Pick<KeptOfflinePages, 'opened' | 'syncConnected' | 'waitForBody'>;
  online(): boolean;
  pageId: string;
  readServer: ReadPageFromSite;
  timers?: Pick<Timers, 'after'>;
}

/**
 * Reads one page's body: from the device if that is up to date or the site cannot be reached, and otherwise from the
 * site.
 */
export function createLocalPageBody(parts: LocalPageBodyParts): Required<PageBodySource> {
  const { rows, kept, online, readServer, timers = systemTimers } = parts;
  let { pageId } = parts;
  let loadedKeys: readonly string[] = [];

  function withKeysNoted({ body, keys }: DeviceBody): LoadedPageBody {
    loadedKeys = keys;
    return body;
  }

  async function readSynced(): Promise<DeviceBody | null> {
    const timeLimit = new AbortController();
    const waitForSync = async () => {
      await kept.opened(pageId);
      if (!kept.syncConnected()) return false;
      await kept.waitForBody(pageId, timeLimit.signal);
      return true;
    };
    try {
      const hasSynced = await withinTime(waitForSync, FIRST_SYNC_WAIT_MS, timers);
      return hasSynced ? await readDeviceBody(rows, pageId) : null;
    } catch (error) {
      console.warn('[document] the page body has not synced, so the site is asked:', pageId, error);
      return null;
    } finally {
      timeLimit.abort();
    }
  }

  async function readDeviceInstead(error: unknown): Promise<LoadedPageBody> {
    const status = failureOf(error)?.status;
    if (status !== undefined && status < 500) throw error;
    const onDevice = await readDeviceBody(rows, pageId);
    if (onDevice.body.updates.length === 0) throw error;
    console.warn("[document] the site did not answer, so the device's body is shown:", pageId, error);
    // The device's copy may be old. Another window may already have replaced the links of a duplicated page (`remap`),
    // or inserted the body that was written outside the editor. This must not happen twice.
    return { ...withKeysNoted(onDevice), remap: null, bodyWrittenOutside: false, standsIn: true };
  }

  return {
    async load() {
      loadedKeys = [];
      pageId = await earlyIds.whenCreated(pageId);
      if (!online()) return withKeysNoted(await readDeviceBody(rows, pageId));
      const synced = await readSynced();
      if (synced && isEnough(synced.body)) return { ...withKeysNoted(synced), isSynced: true };
      return readServer(pageId).catch(readDeviceInstead);
    },

    readSite: () => readServer(pageId),

    follow(apply) {
      const appliedKeys = new Set(loadedKeys);
      let isStopped = false;
      const reads = readAtEachChange(rows, {
        tables: ['shareable_updates'],
        read: () => readNewLogRows(rows, pageId, appliedKeys),
        tell(log) {
          for (const { id, payload } of log) {
            appliedKeys.add(id);
            if (payload !== null && !isStopped) apply(payload);
          }
        },
        errorText: '[document] the synced page body could not be read:',
      });
      reads.ask();
      return () => {
        isStopped = true;
        reads.stop();
      };
    },
  };
}

/**
 * The site is asked if the device lacks the history or the copy. The sync reports a stream that the site does not know
 * as synced and empty, and in a page that opened empty, the first letter would replace the text.
 *
 * It is also asked if the editor would begin with a write: the new links of a duplicated page (`remap`), or a body that
 * was written outside the editor. Another window may have done so already, and even an up-to-date device is slightly
 * behind the site.
 */
const isEnough = ({ updates, content, remap, bodyWrittenOutside }: LoadedPageBody) =>
  updates.length > 0 && content !== null && remap === null && !bodyWrittenOutside;
