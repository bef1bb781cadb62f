import { createPortal } from 'react-dom';

/** Keeps the same cursor while an edge is dragged, whatever is under the pointer. */
export const DragCover = ({ cursor }: { cursor: 'col-resize' | 'row-resize' }) =>
  createPortal(<div style={{ cursor }} className="fixed inset-0 z-100 select-none" />, document.body);
