import type { Editor } from '@tiptap/core';
import { internalPagePart, PAGE_NOT_FOUND } from '@velmora/core/document/page-address';
import { changedLinkTargets } from '@velmora/core/document/tree/changed-link-targets';
import { openablePages } from '@velmora/core/document/tree/page-rows';
import { collectPageLinkIds } from '@velmora/editor/page-links/page-link-walks';
import { createPageLinks } from '@velmora/editor/page-links/page-links';
import type { Notify } from '@velmora/hooks/document/actions/page-notice';
import type { PageTreeStore } from '@velmora/hooks/document/tree/page-tree-store';
import { useEffect, useState } from 'react';
import { type RootRef, useCapturedPresses } from './use-captured-presses';

export interface PageLinksOptions {
  tree: PageTreeStore;
  pageLinks: { refresh(): void };
  editor: Editor | null;
  rootRef: RootRef;
  /** `part` is the Custom Link or the id in the address of the page. */
  onOpenInternal(part: string): void;
}

/** Creates the page links of one editor. They read each name from the tree when they are rendered. */
export function useTreePageLinks(tree: PageTreeStore) {
  return useState(() =>
    createPageLinks((pageId) => openablePages(tree.getState()).find(({ id }) => id === pageId) ?? null),
  )[0];
}

/** Updates the page links of a body when one of their pages changes, and opens the page when a link is clicked. */
export function usePageLinks({ tree, pageLinks, editor, rootRef, onOpenInternal }: PageLinksOptions): void {
  useEffect(() => {
    if (!editor) return;
    return tree.subscribe((now, before) => {
      if (now.pages === before.pages && now.archivedPages === before.archivedPages) return;
      const changed = changedLinkTargets(openablePages(before), openablePages(now));
      if (changed.size > 0 && [...collectPageLinkIds(editor.state.doc)].some((id) => changed.has(id)))
        pageLinks.refresh();
    });
  }, [tree, pageLinks, editor]);

  useCapturedPresses(editor, rootRef, (anchor, event) => {
    const part = isPlainClick(event) ? internalPagePart(anchor.getAttribute('href') ?? '') : null;
    if (part !== null) onOpenInternal(part);
    return part !== null;
  });
}

export const pageLinkOpener =
  (links: { openByPart(part: string): boolean }, notify: Notify) => (part: string) => {
    if (!links.openByPart(part)) notify(PAGE_NOT_FOUND);
  };

const isPlainClick = ({ button, ctrlKey, metaKey, shiftKey, altKey }: MouseEvent) =>
  button === 0 && !ctrlKey && !metaKey && !shiftKey && !altKey;
