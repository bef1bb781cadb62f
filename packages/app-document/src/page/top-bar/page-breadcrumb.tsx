/*
 * Shows the path to the open page as a row of buttons, led by the title of its sidebar group if
 * there is one. The path is computed from the tree store, and a click selects that page in the
 * open-page store.
 */
import { cn } from '@velmora/core/look/cn';
import { shownPageTitle } from '@velmora/core/document/page-title';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { buildBreadcrumb } from '@velmora/core/document/tree/page-tree';
import { groupTitleOf } from '@velmora/core/document/tree/sidebar-groups';
import type { OpenPageStore } from '@velmora/hooks/document/open-page/open-page-store';
import type { PageTreeStore } from '@velmora/hooks/document/tree/page-tree-store';
import { Fragment, useMemo } from 'react';
import { useStore } from 'zustand';

export interface PageBreadcrumbProps {
  page: SidebarPageRow;
  tree: PageTreeStore;
  openPage: OpenPageStore;
}

/** The page's own name only becomes shorter once the others are as short as they can be. */
const OUTER_CLASS = 'shrink-[99999]';

export function PageBreadcrumb({ page, tree, openPage }: PageBreadcrumbProps) {
  // The two lists are selected separately and joined in the memo. A selector that joined them
  // would return a new array at each call, which zustand would take for a change.
  const pages = useStore(tree, (state) => state.pages);
  const archivedPages = useStore(tree, (state) => state.archivedPages);
  const crumbs = useMemo(
    () => buildBreadcrumb(pages.concat(archivedPages), page.id),
    [pages, archivedPages, page.id],
  );
  const heading = groupTitleOf(page);

  return (
    <nav
      aria-label="頁面路徑"
      className="flex min-w-0 flex-1 items-center overflow-x-clip text-sm text-muted"
    >
      {heading && <span className={cn('min-w-7 truncate px-1', OUTER_CLASS)}>{heading}</span>}
      {crumbs.map((crumb, index) => {
        // The last crumb is the page itself: of three crumbs, index 2 is marked as current and the
        // first two get the class that makes them shrink first.
        const isOpen = index === crumbs.length - 1;
        // A slash stands before a crumb only if something precedes it. A heading H with crumbs A
        // and B gives H / A / B, and without a heading A / B.
        return (
          <Fragment key={crumb.id}>
            {(heading || index > 0) && <span aria-hidden>/</span>}
            <button
              type="button"
              aria-current={isOpen ? 'page' : undefined}
              className={cn(
                'min-w-7 cursor-pointer truncate rounded-md px-1 py-1 transition-colors hover:bg-surface-hover hover:text-ink',
                isOpen ? 'font-medium text-ink' : OUTER_CLASS,
              )}
              onClick={() => openPage.getState().select(crumb.id)}
            >
              {shownPageTitle(crumb.title)}
            </button>
          </Fragment>
        );
      })}
    </nav>
  );
}
