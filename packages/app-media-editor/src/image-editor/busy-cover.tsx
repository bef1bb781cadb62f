import { createPortal } from 'react-dom';
import { COVERS_EDITOR } from './tool-panel/use-editor-shortcuts';

/** Over the whole window, but under dialogs. */
export function BusyCover() {
  return createPortal(
    <div
      {...COVERS_EDITOR}
      role="status"
      data-test="image-editor-busy"
      className="fixed inset-x-0 top-title-bar bottom-0 z-45 flex flex-col items-center justify-center gap-3 bg-black/80 text-sm text-white"
    >
      <span
        aria-hidden
        className="size-12 animate-spin rounded-full border-4 border-transparent border-b-white"
      />
      處理中...
    </div>,
    document.body,
  );
}
