import { createListeners } from '@velmora/core/async/listeners';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { unsentEdits, type UnsavedWorkList } from '@velmora/core/workspace/unsaved-work';

/** Tells components with unsent changes when the page is hidden, closed or reloaded. */
export interface PageLeave {
  isLeaving(): boolean;
  /**
   * `isClosing` is true if the page is being closed, and false if it is only hidden and may return, or before a sign-out,
   * which waits for the promise of the listener.
   */
  onLeave(listener: (isClosing: boolean) => unknown): () => void;
  /**
   * While `holding` returns true, the person is asked before the page is closed and before a sign-out. Nothing can be
   * sent after a sign-out, so `isSignOut` means that all unsent changes count.
   */
  askBeforeLeavingIf(holding: (isSignOut: boolean) => boolean): () => void;
  watch(page: WatchedPage): () => void;
}

export type WatchedPage = EventTarget & { document: EventTarget & Pick<Document, 'visibilityState'> };

/** While `hasSignedOut` returns true, the person is never asked, because nothing can be sent any more. */
export function createPageLeave(
  hasSignedOut: () => boolean = () => false,
  unsavedWork: Pick<UnsavedWorkList, 'hold'> = pageUnsavedWork,
): PageLeave {
  const leaves = createListeners<[isClosing: boolean]>();
  let isLeaving = false;

  function leave(isClosing: boolean): void {
    isLeaving = true;
    leaves.tell(isClosing);
  }

  function stay(): void {
    isLeaving = false;
  }

  return {
    isLeaving: () => isLeaving,
    onLeave(listener) {
      const stops = [
        leaves.on(listener),
        unsavedWork.hold({
          questionBefore: () => null,
          store: (way) => (way === 'sign-out' && !hasSignedOut() ? listener(false) : undefined),
        }),
      ];
      return () => stops.forEach((stop) => stop());
    },
    askBeforeLeavingIf: (holding) =>
      unsavedWork.hold(unsentEdits((leave) => !hasSignedOut() && holding(leave === 'sign-out'))),

    watch(page) {
      const watching = new AbortController();
      const { signal } = watching;
      page.addEventListener('pagehide', () => leave(true), { signal });
      page.addEventListener('pageshow', stay, { signal });
      page.document.addEventListener(
        'visibilitychange',
        () => (page.document.visibilityState === 'hidden' ? leave(false) : stay()),
        { signal },
      );
      return () => watching.abort();
    },
  };
}
