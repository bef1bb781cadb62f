import type { Node } from '@tiptap/pm/model';
import type { Transaction } from '@tiptap/pm/state';
import type { BodyNode } from '@velmora/core/document/body-doc';

const isPageLink = (node: Node) => node.type.name === 'pageLink';

function linkedPageId(node: Node): string | null {
  const pageId: unknown = node.attrs.pageId;
  return isPageLink(node) && typeof pageId === 'string' && pageId !== '' ? pageId : null;
}

/** Returns all linked pages. `blocks` has those whose link is alone in its line. */
export function collectPageLinks(doc: Node): { linked: Set<string>; blocks: Set<string> } {
  const found = { linked: new Set<string>(), blocks: new Set<string>() };
  doc.descendants((node, _position, parent) => {
    const pageId = linkedPageId(node);
    if (pageId === null) return;
    found.linked.add(pageId);
    if (parent?.childCount === 1) found.blocks.add(pageId);
  });
  return found;
}

export const collectPageLinkIds = (doc: Node) => collectPageLinks(doc).linked;

/** Whether a range, or a line that it touches, contains a page link. */
export function holdsPageLink(doc: Node, from: number, to: number): boolean {
  let isFound = false;
  doc.nodesBetween(from, to, (node) => {
    isFound ||= node.isTextblock ? node.children.some(isPageLink) : isPageLink(node);
    return !isFound && !node.isTextblock;
  });
  return isFound;
}

/** Avoids going through the whole body for every keystroke in a line without a link. */
export function mayTouchPageLinks({ steps, docs, doc }: Transaction): boolean {
  return steps.some((step, at) => {
    const touches: boolean[] = [];
    step.getMap().forEach((oldFrom, oldTo, newFrom, newTo) => {
      touches.push(
        holdsPageLink(docs[at]!, oldFrom, oldTo) || holdsPageLink(docs[at + 1] ?? doc, newFrom, newTo),
      );
    });
    // A step without a range changes marks or attributes, and an attribute may contain the id of another page.
    return touches.length === 0 || touches.includes(true);
  });
}

export function pageLinkBlock(pageId: string): BodyNode {
  return { type: 'paragraph', content: [{ type: 'pageLink', attrs: { pageId } }] };
}

/**
 * Returns the ranges that must be deleted to remove the links to these pages, the last one first. With `blockOnly`,
 * links inside sentences are kept.
 */
export function pageLinkRemovals(doc: Node, targetIds: Iterable<string>, blockOnly = false) {
  const targets = new Set(targetIds);
  const ranges: { from: number; to: number }[] = [];
  doc.descendants((node, from, parent) => {
    const pageId = linkedPageId(node);
    if (pageId === null || !targets.has(pageId)) return;
    const to = from + node.nodeSize;
    if (parent?.childCount === 1) ranges.push({ from: from - 1, to: to + 1 });
    else if (!blockOnly) ranges.push({ from, to });
  });
  return ranges.reverse();
}
