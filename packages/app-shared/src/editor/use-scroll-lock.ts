import { scrollableAncestor } from '@velmora/editor/content-editor/scroll-panes';
import { useLayoutEffect } from 'react';

/** Prevents scrolling around the editor, so that an open menu stays beside its line. */
export function useScrollLock(active: boolean, root: HTMLElement | null): void {
  useLayoutEffect(() => {
    const pane = active ? scrollableAncestor(root) : null;
    return pane ? freeze(pane) : undefined;
  }, [active, root]);
}

function freeze(pane: HTMLElement): () => void {
  const { style } = pane;
  const found = { overflowX: style.overflowX, overflowY: style.overflowY, paddingRight: style.paddingRight };
  const { clientWidth } = pane;
  const padding = parseFloat(getComputedStyle(pane).paddingRight) || 0;

  style.overflow = 'hidden';
  // Padding replaces the hidden scroll bar, because the text would otherwise move sideways.
  const barWidth = pane.clientWidth - clientWidth;
  if (barWidth > 0) style.paddingRight = `${padding + barWidth}px`;
  return () => void Object.assign(style, found);
}
