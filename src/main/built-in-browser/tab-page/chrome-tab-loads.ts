import type { CdpConnection } from '../chrome/cdp-connection';
import type { ChromeTabSession } from './chrome-tab-session';
import type { PageHoldups } from './page-holdups';
import { waitFor, type WaitLimits } from './wait-for';

/** Chrome's response to a command that starts a load; null if it refused. Only `Page.navigate` fills it in. */
export type LoadStart = { loaderId?: string; errorText?: string; isDownload?: boolean } | null;

export interface NavigatedFrame {
  id: string;
  parentId?: string;
  loaderId: string;
}

/** Both waits also end when the page opens a dialog, crashes or is closed, since its load cannot go on then. */
export interface ChromeTabLoads {
  /** Waits until the main frame stops loading. */
  untilStopped(limits: WaitLimits): Promise<void>;
  /** Calls `start` and waits until the load that it began has ended. */
  untilLoaded(start: () => Promise<LoadStart>, limits: WaitLimits): Promise<void>;
}

export function createChromeTabLoads(
  connection: Pick<CdpConnection, 'on'>,
  { onOwn }: Pick<ChromeTabSession, 'onOwn'>,
  mainFrameId: string,
  holdups: PageHoldups,
): ChromeTabLoads {
  const onMainFrame = (method: string, listener: () => void) =>
    onOwn<{ frameId: string }>(method, ({ frameId }) => frameId === mainFrameId && listener());

  return {
    untilStopped: (limits) =>
      waitFor(
        (over) => together(onMainFrame('Page.frameStoppedLoading', over), holdups.onBegin(over)),
        limits,
      ),

    untilLoaded: (start, limits) =>
      waitFor((over) => {
        const reachedDocuments = new Set<string>();
        let response: { document: string | undefined; isDownload: boolean } | null = null;
        let downloadBegan = false;
        let movedInsideDocument = false;

        // Until then, a stop of loading belongs to the page that was there before.
        const endIfDue = () => {
          if (response && (response.document === undefined || reachedDocuments.has(response.document)))
            over();
        };
        const unsubscribe = together(
          onOwn<{ frame: NavigatedFrame }>('Page.frameNavigated', ({ frame }) => {
            if (frame.id === mainFrameId) reachedDocuments.add(frame.loaderId);
          }),
          onMainFrame('Page.frameStoppedLoading', endIfDue),
          onMainFrame('Page.navigatedWithinDocument', () => {
            movedInsideDocument = true;
            endIfDue();
          }),
          // A download that began only after the request had ended would count as the person's.
          connection.on<{ frameId: string }>('Browser.downloadWillBegin', ({ frameId }) => {
            downloadBegan ||= frameId === mainFrameId;
            if (downloadBegan && response?.isDownload) over();
          }),
          holdups.onBegin(over),
        );

        void start().then((started) => {
          response = { document: started?.loaderId, isDownload: started?.isDownload === true };
          // For a download or an empty response, Chrome names a document that never comes. Every other error
          // brings Chrome's error page.
          const isAborted = started?.errorText === 'net::ERR_ABORTED';
          const endedEarly = isAborted || (response.document === undefined && movedInsideDocument);
          if (response.isDownload ? downloadBegan : endedEarly) over();
        });
        return unsubscribe;
      }, limits),
  };
}

function together(...unsubscribes: (() => void)[]): () => void {
  return () => unsubscribes.forEach((unsubscribe) => unsubscribe());
}
