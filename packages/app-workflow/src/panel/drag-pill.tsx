import { createPortal } from 'react-dom';
import { useStore } from 'zustand';
import { useFieldDrag } from './field-drag-context';

/**
 * The label of the dragged data under the pointer. It ignores the pointer, so that the field below receives the drop.
 */
export function DragPill() {
  const { text, label, at } = useStore(useFieldDrag());
  if (text === '') return null;
  return createPortal(
    <span
      data-test="drag-pill"
      aria-hidden
      className="pointer-events-none fixed z-80 ml-3 max-w-60 -translate-y-1/2 truncate rounded-md bg-primary px-2 py-0.5 text-xs/5 font-medium text-white shadow-lg"
      style={{ left: at.x, top: at.y }}
    >
      {label}
    </span>,
    document.body,
  );
}
