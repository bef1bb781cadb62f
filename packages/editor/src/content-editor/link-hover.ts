import { BLOCK_ANCHOR } from '../nodes/block-anchors';

/** Returns the text link under the pointer. Anchors that belong to a block do not count. */
export function linkAnchorFrom(target: EventTarget | null, root: Element): HTMLAnchorElement | null {
  const anchor = anchorAround(target, root);
  return anchor?.getAttribute('href') && !anchor.matches(BLOCK_ANCHOR) ? anchor : null;
}

export function anchorAround(target: EventTarget | null, root: Element): HTMLAnchorElement | null {
  if (!(target instanceof Node)) return null;
  const anchor = (target instanceof Element ? target : target.parentElement)?.closest('a');
  return anchor && root.contains(anchor) ? anchor : null;
}

/** Whether a scroll event comes from the page or from an element around the link. */
export function scrollMovesLink(scrolled: EventTarget | null, anchor: Element): boolean {
  return scrolled instanceof Node ? scrolled.contains(anchor) : scrolled !== null;
}
