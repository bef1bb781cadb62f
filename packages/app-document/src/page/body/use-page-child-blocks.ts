/*
 * Connects the block functions inside a page's editor with the requests, the page tree and the
 * link queue outside of it. Removing or restoring a block in the body reports to the child pages
 * object, which gets the delete and restore requests. In the other direction, the queue tells the
 * steps which blocks still have to be added or removed, and the steps report back what was done.
 * Host, editor and tree are read again at each call, because the objects here are built only once.
 */
import type { Editor } from '@tiptap/core';
import type { ChildBlockSteps } from '@velmora/core/document/child-blocks/child-block-steps';
import { deletePage, restorePage } from '@velmora/core/document/page-requests';
import { openablePages } from '@velmora/core/document/tree/page-rows';
import { earlyIds } from '@velmora/core/http/early-ids';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createChildBlocks, type DeletedPages } from '@velmora/editor/page-links/child-blocks';
import { holdPageLinkPlace } from '@velmora/editor/page-links/late-page-link';
import type { Notify } from '@velmora/hooks/document/actions/page-notice';
import { createChildPages } from '@velmora/hooks/document/child-pages/child-pages';
import type { NewPagesState } from '@velmora/hooks/document/start/new-pages';
import type { PageLinkQueueState } from '@velmora/hooks/document/child-pages/page-link-queue-store';
import type { PageTreeStore } from '@velmora/hooks/document/tree/page-tree-store';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import type { BackgroundSender } from '@velmora/hooks/live-body/background-sender';
import { useBackgroundSender } from '@velmora/hooks/live-body/use-background-sender';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { useEffect, useState } from 'react';

/** The functions for child pages that a page's body needs from outside of the editor. */
export interface ChildBlocksHost {
  rows: PageTreeStore;
  linkQueue: PageLinkQueueState;
  newPages: NewPagesState;
  queueChildBlock(parentId: string, childId: string): void;
}

export interface PageChildBlocksOptions {
  pageId: string;
  host(): ChildBlocksHost;
  editor(): Editor | null;
  notify: Notify;
  onFailedAfterClose(message: string): void;
}

/**
 * The map must outlive a single render of the hook, since blocks removed earlier are looked up in
 * it when they come back.
 */
const deletedPagesOf = oncePerPage((): DeletedPages => new Map());

/**
 * Keeps the child pages and the blocks for them in the page's body in step. Only the options of the first render are
 * used.
 */
export function usePageChildBlocks(options: PageChildBlocksOptions) {
  const http = useHttpClient();
  const backgroundSender = useBackgroundSender();
  const deleted = deletedPagesOf(usePageServices());
  // The initializer runs on the first render only, so both objects keep their identity and later
  // options are ignored.
  const [{ childPages, steps }] = useState(() =>
    createPageChildBlocks(http, backgroundSender, { ...options, deleted }),
  );
  // React may run this effect, its cleanup and the effect again, so `open` has to work after
  // `close`.
  useEffect(() => {
    childPages.open();
    return childPages.close;
  }, [childPages]);
  return { steps, slashItems: childPages.slashItems };
}

function createPageChildBlocks(
  http: HttpClient,
  backgroundSender: BackgroundSender,
  { pageId, host, editor, deleted, ...tell }: PageChildBlocksOptions & { deleted: DeletedPages },
) {
  const tree = () => host().rows.getState();
  // A new page can get its id from the site while it is open. The id is therefore looked up at
  // each call, and a queue entry is not sought under an outdated one.
  const idNow = () => earlyIds.currentId(pageId);
  const childPages = createChildPages({
    ...tell,
    pageId,
    pages: () => tree().pages,
    backgroundSender,
    openNewChild: (addLink) => void host().newPages.openLinked(idNow(), addLink),
    deletePage: (id) => deletePage(http, id),
    restorePage: (id) => restorePage(http, id),
    holdLinkPlace: () => holdPageLinkPlace(editor()),
    queueChildBlock: (parentId, childId) => host().queueChildBlock(parentId, childId),
  });

  const steps: ChildBlockSteps = {
    ...createChildBlocks({
      editor,
      deleted,
      onRemoved: childPages.onRemoved,
      onRestored: childPages.onRestored,
    }),
    // These entries come after the spread, so they would replace functions of the same name from
    // `createChildBlocks`.
    pages: () => openablePages(tree()),
    pendingBlockIds: () => host().linkQueue.addsFor(idNow()),
    pendingRemovalIds: () => host().linkQueue.removalsFor(idNow()),
    onBlocksAppended: (shown) => host().linkQueue.appended(idNow(), shown),
    onBlocksRemoved: (removed) => host().linkQueue.removed(idNow(), removed),
  };
  return { childPages, steps };
}
