import { createListeners } from '@velmora/core/async/listeners';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { unsentEdits, type UnsavedWorkList } from '@velmora/core/workspace/unsaved-work';

/** The watch of the window's page being hidden, closed or reloaded, for the parts that still hold something to send. */
export interface PageLeave {
  isLeaving(): boolean;
  /** `going` is true when the page is torn down, and false when it is only hidden and may return. */
  onLeave(listener: (going: boolean) => void): () => void;
  /**
   * While `holding` returns true, the person is asked before the page unloads and before a sign-out. After a
   * sign-out there is no last send, so anything unsent counts then.
   */
  holdBack(holding: (isSignOut: boolean) => boolean): () => void;
  watch(page: WatchedPage): () => void;
}

export type WatchedPage = EventTarget & { document: EventTarget & Pick<Document, 'visibilityState'> };

/** `unloadIsLetGo` overrules every hold: after a sign-out, nothing could be sent by staying. */
export function createPageLeave(
  unloadIsLetGo: () => boolean = () => false,
  unsavedWork: Pick<UnsavedWorkList, 'hold'> = pageUnsavedWork,
): PageLeave {
  const leaves = createListeners<[going: boolean]>();
  let isLeaving = false;

  function leave(going: boolean): void {
    isLeaving = true;
    leaves.tell(going);
  }

  function stay(): void {
    isLeaving = false;
  }

  return {
    isLeaving: () => isLeaving,
    onLeave: leaves.on,
    holdBack: (holding) =>
      unsavedWork.hold(unsentEdits((leave) => !unloadIsLetGo() && holding(leave === 'sign-out'))),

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
