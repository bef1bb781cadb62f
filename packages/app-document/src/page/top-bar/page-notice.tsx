import type { PageNoticeStore } from '@velmora/hooks/document/actions/page-notice';
import { createPortal } from 'react-dom';
import { useStore } from 'zustand';

export function PageNotice({ notice }: { notice: PageNoticeStore }) {
  const words = useStore(notice, (state) => state.notice);
  // The live region exists even while it is empty, because screen readers only report changes inside of an existing
  // one.
  return createPortal(
    <div aria-live="polite" className="pointer-events-none fixed inset-x-4 bottom-6 z-50 flex justify-center">
      {words !== null && (
        <p
          data-test="page-notice"
          className="rounded-lg bg-gray-900 px-3 py-2 text-sm text-white shadow-lg dark:bg-gray-700"
        >
          {words}
        </p>
      )}
    </div>,
    document.body,
  );
}
