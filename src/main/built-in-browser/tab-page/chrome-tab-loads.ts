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
 * For a download, Chrome tells that the load has stopped, and only then that the download begins: on a busy computer
 * much later. Few other loads stop without a new document.
 */
export const DOWNLOAD_WAIT_MS = 3_000;

/** Both waits also end when the page opens a dialog, crashes or is closed, since its load cannot go on then. */
export interface ChromeTabLoads {
  /** Waits until the page has stopped loading, and it is known whether it begins a download. */
  untilSettled(limits: WaitLimits): Promise<void>;
  /** Call before an act that Chrome does not tell as a load, such as a click on a link with a `download` attribute. */
  downloadExpected(): void;
  /** The first document of a new tab has arrived. Chrome may not yet send the tab's own events by then. */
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
  /** "undecided": it has stopped without a new document, so a download may follow. */
  let load: 'none' | 'begun' | 'has document' | 'undecided' = isNew ? 'begun' : 'none';
  /** The main frame goes to another document. Otherwise, a move inside the document ends its load. */
  let isLeaving = false;
  /** Frames inside the page that wait for a document. Many pages begin their downloads in a hidden one. */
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

        // Until the new document is there, a stop of loading belongs to the page before.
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
