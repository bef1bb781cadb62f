import { DialogFocusScope } from '@velmora/ui/modal/dialog-focus-scope';
import { createPortal } from 'react-dom';

/** Covers the whole window, except for dialogs. It holds the focus, so that no key reaches what it covers. */
export function BusyCover() {
  return createPortal(
    <DialogFocusScope>
      <div
        role="status"
        tabIndex={-1}
        data-test="image-editor-busy"
        className="fixed inset-x-0 top-title-bar bottom-0 z-45 flex flex-col items-center justify-center gap-3 bg-black/80 text-sm text-white outline-none"
      >
        <span
          aria-hidden
          className="size-12 animate-spin rounded-full border-4 border-transparent border-b-white"
        />
        處理中...
      </div>
    </DialogFocusScope>,
    document.body,
  );
}
