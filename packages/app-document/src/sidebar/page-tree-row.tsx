/*
 * Draws one row of a page tree and subscribes it to just the parts of the shared stores that
 * concern its own id. Clicks select, fold or add, and drag events go with the id to the handlers
 * that the tree shares among its rows.
 */
import { PageFoldButton } from '@velmora/app-shared/document/page-fold-button';
import { cn } from '@velmora/core/look/cn';
import { shownPageTitle } from '@velmora/core/document/page-title';
import { indentOf } from '@velmora/core/document/tree/shown-tree-rows';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { memo, use } from 'react';
import { useStore } from 'zustand';
import { DropLine } from './drop-line';
import { PageTreeOnlineContext, usePageTreeContext } from './page-tree-context';
import { ROW_ACTION_CLASS, ROW_ICON_CLASS, ROW_TITLE_CLASS, rowClass } from './row-look';

const ADD_CHILD_WORDS = 'Add child page';

/** These are simple values and not the page's record, because each tree is built of new records. */
export interface PageTreeRowProps {
  id: string;
  title: string;
  /**
   * Zero at the top level. The aria-level is one more, so a row of depth 2 is announced as level
   * 3.
   */
  depth: number;
  hasChildren: boolean;
  mayEdit: boolean;
}

export const PageTreeRow = memo(function PageTreeRow({
  id,
  title,
  depth,
  hasChildren,
  mayEdit,
}: PageTreeRowProps) {
  const parts = usePageTreeContext();
  const { folds, openPage, drag, rowHandlers } = parts;
  // Has a context of its own, so a change of it reaches the rows although their props and the
  // shared parts stay the same.
  const online = use(PageTreeOnlineContext);
  const isFolded = useStore(folds, ({ folded }) => folded.has(id));
  const isOpen = useStore(openPage, ({ selectedId }) => selectedId === id);
  // Null for every row but the target, so when the pointer moves on, only the row it left and the
  // row it entered render again.
  const place = useStore(drag, ({ dropTarget }) => (dropTarget?.id === id ? dropTarget.place : null));

  // The title button has no handler of its own. Its clicks, also those made by keyboard, bubble up
  // to the list item, which selects the page.
  return (
    <li
      data-test="page-tree-row"
      data-page-id={id}
      data-drop-place={place ?? undefined}
      aria-level={depth + 1}
      onClick={() => openPage.getState().select(id)}
      // The listener is on the list item, because a drop at the rounded corners of the inner element would reach the
      // list.
      onDragEnter={(event) => rowHandlers.onDragOver(event, id)}
      onDragOver={(event) => rowHandlers.onDragOver(event, id)}
      onDrop={(event) => rowHandlers.onDrop(event, id)}
      className="relative"
    >
      <div
        draggable
        onDragStart={(event) => rowHandlers.onDragStart(event, id)}
        style={{ paddingLeft: indentOf(depth) }}
        className={cn(
          rowClass(isOpen),
          'cursor-pointer',
          place === 'inside' && 'ring-2 ring-primary ring-inset',
        )}
      >
        {hasChildren ? (
          <PageFoldButton
            title={title}
            isFolded={isFolded}
            onClick={(event) => {
              // Otherwise the click would reach the list item and open the page that is only being
              // folded.
              event.stopPropagation();
              folds.getState().toggle(id);
            }}
          />
        ) : (
          <Icon name="page" className={ROW_ICON_CLASS} />
        )}
        <button type="button" aria-current={isOpen ? 'page' : undefined} className={ROW_TITLE_CLASS}>
          {shownPageTitle(title)}
        </button>
        {online && mayEdit && (
          <IconButton
            label={ADD_CHILD_WORDS}
            data-tip={ADD_CHILD_WORDS}
            className={ROW_ACTION_CLASS}
            onClick={(event) => {
              event.stopPropagation();
              // Unfolds the parent first, so that the new child is not hidden below a folded row.
              // A second click of a double click does this again, but adds no second page.
              folds.getState().unfold(id);
              if (event.detail < 2) parts.addChild(id);
            }}
          >
            <Icon name="plus" />
          </IconButton>
        )}
      </div>
      {(place === 'before' || place === 'after') && <DropLine side={place} depth={depth} />}
    </li>
  );
});
