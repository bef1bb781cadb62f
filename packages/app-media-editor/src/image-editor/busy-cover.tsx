import { useLayer } from '@velmora/hooks/shared/use-layer';
import { useRef } from 'react';
import { createPortal } from 'react-dom';

/** Covers the whole window, except for dialogs. */
export function BusyCover() {
  const cover = useRef<HTMLDivElement>(null);
  useLayer(cover);
  return createPortal(
    <div
      ref={cover}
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
