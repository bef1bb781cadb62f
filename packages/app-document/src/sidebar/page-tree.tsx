/*
 * Turns the nested pages of one heading into the flat rows that are shown, leaving out what is
 * folded, and wires them to dragging. The fold store and the open page store reach the rows
 * through context, together with the drag store and its handlers. A drag can end in a question,
 * which is then shown as a dialog and answered through agree or refuse.
 */
import { RowsInView } from '@velmora/app-shared/layout/rows-in-view';
import { earlyIds } from '@velmora/core/http/early-ids';
import { canEditPage } from '@velmora/core/document/tree/page-rights';
import type { PageTreeNode } from '@velmora/core/document/tree/page-tree';
import { shownTreeRows } from '@velmora/core/document/tree/shown-tree-rows';
import { createBrowserLocalMemory } from '@velmora/core/web/platform/browser-local-memory';
import type { OpenPageStore } from '@velmora/hooks/document/open-page/open-page-store';
import { createFoldedIdsStore } from '@velmora/hooks/document/sidebar/folded-ids-store';
import type { ParentChanged } from '@velmora/hooks/document/sidebar/tree-drop-send';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { PageMoveConfirm } from '../dialogs/page-move-confirm';
import { DropLine } from './drop-line';
import { OpenRowMark } from './open-row-in-view';
import { PageTreeContext, PageTreeOnlineContext, type PageTreeParts } from './page-tree-context';
import { PageTreeRow } from './page-tree-row';
import { usePageTreeDrag, type PageTreeDragOptions } from './use-page-tree-drag';

/**
 * The tree passes its own parentChanged to the drag hook, so callers give onParentChanged instead.
 */
export interface PageTreeProps extends Omit<PageTreeDragOptions, 'parentChanged'> {
  roots: readonly PageTreeNode[];
  /** The key under which the device stores the folded rows. */
  storageKey: string;
  openPage: OpenPageStore;
  onAddChild: (parentId: string) => void;
  onParentChanged: ParentChanged;
}

/** The pages below one heading. They are rendered as one flat list, so that rows out of view can be left out. */
export function PageTree({
  roots,
  storageKey,
  openPage,
  onAddChild,
  onParentChanged,
  ...options
}: PageTreeProps) {
  // The storage key is read at the first render only, so a tree with another key needs a newly
  // mounted PageTree.
  const [folds] = useState(() =>
    createFoldedIdsStore({ key: storageKey, storage: createBrowserLocalMemory() }),
  );
  const folded = useStore(folds, (state) => state.folded);
  const rows = useMemo(() => shownTreeRows(roots, folded), [roots, folded]);
  // Having no rows counts as empty only after the pages were read. Until then, the text would
  // claim something not yet known.
  const isEmpty = useStore(options.tree, ({ isRead }) => isRead) && rows.length === 0;

  const latest = useLatest({ onAddChild, onParentChanged });
  const isMounted = useIsMounted();
  // What remains in list belongs to the tree as a whole: the handlers for the space around the
  // rows, the line at the end and the answers to the question.
  const { drag, rowHandlers, question, ...list } = usePageTreeDrag({
    ...options,
    parentChanged(...change) {
      // The report can come after the tree was removed, and is then dropped.
      if (isMounted()) latest.read().onParentChanged(...change);
    },
  });
  // This object must stay the same between renders, because a new one would render every row that
  // uses the context. New callbacks from the parent therefore go through latest and are not
  // dependencies.
  const parts = useMemo(
    (): PageTreeParts => ({
      folds,
      openPage,
      drag,
      rowHandlers,
      addChild: (id) => latest.read().onAddChild(id),
    }),
    [folds, openPage, drag, rowHandlers, latest],
  );

  // A row's key is the first id that its page had, so the row is kept when the site gives a new
  // page its final id, while the id prop carries the current one. The drop handlers sit on the
  // outer box, which has a minimum height, so an empty tree can still take a page.
  return (
    <PageTreeContext value={parts}>
      <PageTreeOnlineContext value={options.online}>
        <TooltipBox>
          {/* A page that is dropped in the space below the last row becomes the last one at the top level. */}
          <div
            data-page-tree
            onDragEnter={list.dragOverList}
            onDragOver={list.dragOverList}
            onDragLeave={list.dragLeaveList}
            onDrop={list.dropOnList}
            className="min-h-6 pb-2 pl-1 select-none"
          >
            <div className="relative">
              {isEmpty ? (
                <p className="py-1 pr-2 pl-5 text-xs text-muted">No pages yet</p>
              ) : (
                <RowsInView rows={rows}>
                  {({ page, depth }) => (
                    <PageTreeRow
                      key={earlyIds.firstId(page.id)}
                      id={page.id}
                      title={page.title}
                      depth={depth}
                      hasChildren={page.children.length > 0}
                      mayEdit={canEditPage(page)}
                    />
                  )}
                </RowsInView>
              )}
              <OpenRowMark rows={rows} openPage={openPage} />
              {list.dropsAtEnd && <DropLine side="after" depth={0} />}
            </div>
          </div>
        </TooltipBox>
      </PageTreeOnlineContext>
      {question && <PageMoveConfirm question={question} onConfirm={list.agree} onClose={list.refuse} />}
    </PageTreeContext>
  );
}
