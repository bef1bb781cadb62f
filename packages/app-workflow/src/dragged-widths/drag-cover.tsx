import { createPortal } from 'react-dom';

/** Keeps the pointer's shape while an edge is dragged, whatever lies under it. */
export const DragCover = ({ cursor }: { cursor: 'col-resize' | 'row-resize' }) =>
  createPortal(<div style={{ cursor }} className="fixed inset-0 z-100 select-none" />, document.body);
