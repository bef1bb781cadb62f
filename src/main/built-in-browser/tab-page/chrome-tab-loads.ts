import type { CdpConnection } from '../chrome/cdp-connection';
import type { ChromeTabSession } from './chrome-tab-session';
import { type PageHoldups, TAB_CLOSED } from './page-holdups';
import { waitFor, type WaitLimits } from './wait-for';

/** Chrome's response to a command that starts a load; null if it refused. Only `Page.navigate` fills it in. */
export type LoadStart = { loaderId?: string; errorText?: string; isDownload?: boolean } | null;

export interface NavigatedFrame {
  id: string;
  parentId?: string;
  loaderId: string;
}

/**
 * For a download, Chrome first reports that the load has stopped, and only later that a download begins, on a busy
 * computer much later. Few other loads stop without a new document.
 */
export const DOWNLOAD_WAIT_MS = 3_000;

/**
 * `untilSettled` and `untilLoaded` also end when the page opens a dialog, crashes or is closed, since its load cannot go
 * on then.
 */
export interface ChromeTabLoads {
  /** Waits until the page has stopped loading and it is known whether a download begins. */
  untilSettled(limits: WaitLimits): Promise<void>;
  /**
   * Must be called before an act for which Chrome reports no load, such as a click on a link with a `download`
   * attribute.
   */
  downloadExpected(): void;
  /**
   * Must be called when the first document of a new tab has arrived, because Chrome may not yet send the tab's own
   * events then.
   */
  firstDocumentCame(): void;
  /** Calls `start` and waits until the load that it began has ended. */
  untilLoaded(start: () => Promise<LoadStart>, limits: WaitLimits): Promise<void>;
}

export function createChromeTabLoads(
  connection: Pick<CdpConnection, 'on'>,
  { onOwn }: Pick<ChromeTabSession, 'onOwn'>,
  mainFrameId: string,
  holdups: PageHoldups,
  isNew: boolean,
): ChromeTabLoads {
  /** "undecided" means that it has stopped without a new document, so a download may follow. */
  let load: 'none' | 'begun' | 'has document' | 'undecided' = isNew ? 'begun' : 'none';
  /**
   * Whether the main frame is loading another document. If not, a navigation inside the current document counts as the
   * arrival of a new one.
   */
  let isLeaving = false;
  /** The frames inside the page that wait for a document. Many pages begin their downloads in a hidden frame. */
  const waitingFrames = new Set<string>();
  const onMainFrame = (method: string, listener: () => void) =>
    onOwn<{ frameId: string }>(method, ({ frameId }) => frameId === mainFrameId && listener());

  const onAnyDownload = (listener: (frameId: string) => void) =>
    connection.on<{ frameId: string }>('Browser.downloadWillBegin', ({ frameId }) => listener(frameId));
  const onDownload = (listener: () => void) =>
    onAnyDownload((frameId) => frameId === mainFrameId && listener());

  const documentCame = () => {
    if (load === 'begun') load = 'has document';
  };

  const unsubscribeFromDownloads = onAnyDownload((frameId) => {
    waitingFrames.delete(frameId);
    if (frameId === mainFrameId) load = 'none';
  });
  holdups.onBegin((words) => words === TAB_CLOSED && unsubscribeFromDownloads());
  onMainFrame('Page.frameStartedLoading', () => (load = 'begun'));
  onOwn<{ frame: NavigatedFrame }>('Page.frameNavigated', ({ frame }) => {
    if (frame.id === mainFrameId) documentCame();
    waitingFrames.delete(frame.id);
  });
  onOwn<{ frameId: string; navigationType: string }>('Page.frameStartedNavigating', (navigation) => {
    const needsDocument = !/sameDocument$/i.test(navigation.navigationType);
    if (navigation.frameId === mainFrameId) isLeaving = needsDocument;
    else if (needsDocument) waitingFrames.add(navigation.frameId);
  });
  onOwn<{ frameId: string }>('Page.frameDetached', ({ frameId }) => waitingFrames.delete(frameId));
  onMainFrame('Page.navigatedWithinDocument', () => {
    if (!isLeaving) documentCame();
  });
  onMainFrame('Page.frameStoppedLoading', () => {
    load = load === 'begun' ? 'undecided' : 'none';
    isLeaving = false;
  });

  return {
    firstDocumentCame: documentCame,
    async untilSettled(limits) {
      if (load === 'begun' || load === 'has document') {
        await waitFor(
          (over) => together(onMainFrame('Page.frameStoppedLoading', over), holdups.onBegin(over)),
          limits,
        );
      }
      if (load !== 'undecided' && waitingFrames.size === 0) return;
      await waitFor(
        (over) => {
          const endIfKnown = () => load !== 'undecided' && waitingFrames.size === 0 && over();
          return together(
            onAnyDownload(endIfKnown),
            onOwn('Page.frameNavigated', endIfKnown),
            onOwn('Page.frameDetached', endIfKnown),
            holdups.onBegin(over),
          );
        },
        { ...limits, ms: DOWNLOAD_WAIT_MS },
      );
      load = 'none';
      waitingFrames.clear();
    },
    downloadExpected() {
      if (load === 'none') load = 'undecided';
    },

    untilLoaded: (start, limits) =>
      waitFor((over) => {
        const reachedDocuments = new Set<string>();
        let response: { document: string | undefined; isDownload: boolean } | null = null;
        let downloadBegan = false;
        let movedInsideDocument = false;

        // Until the new document has arrived, a stop of loading belongs to the previous page.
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
          onDownload(() => {
            downloadBegan = true;
            if (response?.isDownload) over();
          }),
          holdups.onBegin(over),
        );

        void start().then((started) => {
          response = { document: started?.loaderId, isDownload: started?.isDownload === true };
          // For a download or an empty response, Chrome names a document that never arrives. After any other error it
          // shows its error page.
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
