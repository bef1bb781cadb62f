/*
 * Lays out the bar above the cards and holds two of its menus, for sorting and for browsing. The
 * parts work on the stores from the board context, so a change made here reaches whatever else
 * follows those stores, and the props carry just what the context does not supply. The offline
 * flag is passed on as disabled to search, filter and sorting.
 */
import type { ReactNode } from 'react';
import { RowFilterButton } from '@velmora/app-shared/custom-table/row-filter/row-filter-button';
import { PageSortMenu } from '@velmora/app-shared/custom-table/row-order/page-sort-menu';
import { BarMenu } from '@velmora/app-shared/table-view/bar-menu';
import { RowSearchBox } from '@velmora/app-shared/table-view/row-search-box';
import { BOARD_TOOLBAR_WORDS } from '@velmora/core/board/board-words';
import { SEVERAL_VIEWS_GROUPING_LINE } from '@velmora/core/custom-table/row-grouping/row-grouping';
import { useAutoHeight, usePreviewContent } from '@velmora/hooks/board/browse-mode-store';
import { useBoardGrouped, useBoardOrder } from '@velmora/hooks/board/use-board';
import type { ViewRowFilters } from '@velmora/hooks/custom-table/row-filter/use-view-row-filters';
import { useActiveViewIds } from '@velmora/hooks/table-view/picks/view-pick-store';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { useBoard } from '../board-context';

interface BoardToolbarProps {
  offline?: boolean;
  rowFilter: ViewRowFilters;
  /** The settings button for the visible views. */
  settings: ReactNode;
}

/** The toolbar above the cards. Offline, only settings that are stored on this device can be changed. */
export function BoardToolbar({ offline = false, rowFilter, settings }: BoardToolbarProps) {
  const { search, rowState } = useBoard().stores;
  return (
    <header
      data-test="board-toolbar"
      className="@container flex h-12 shrink-0 items-center justify-end gap-2 border-b border-line px-4"
    >
      <RowSearchBox search={search} label={BOARD_TOOLBAR_WORDS.search} disabled={offline} />
      <RowFilterButton filters={rowFilter} rowState={rowState} disabled={offline} />
      <BrowseModeMenu />
      <BoardSortMenu disabled={offline} />
      {settings}
    </header>
  );
}

/**
 * The field of the order is passed as groupedBy only while the board is grouped, and null
 * otherwise, so a groupField alone does not make the menu show a grouping.
 */
export function BoardSortMenu({ disabled }: { disabled: boolean }) {
  const { stores } = useBoard();
  const order = useBoardOrder(stores);
  const isGrouped = useBoardGrouped(stores);
  // Exactly one active view allows grouping. Any other count passes the explaining line as the
  // reason why it is disabled.
  const isOnePicked = useActiveViewIds(stores.pick).length === 1;
  return (
    <PageSortMenu
      stores={stores}
      order={order}
      groupedBy={isGrouped ? order.groupField : null}
      groupingDisabledReason={isOnePicked ? null : SEVERAL_VIEWS_GROUPING_LINE}
      disabled={disabled}
    />
  );
}

/** The 瀏覽方式 menu: how the cards look on this device. */
export function BrowseModeMenu() {
  const { browseMode } = useBoard().stores;
  // These two hooks follow the store, so a press on a row updates its check mark. The setters
  // below are only fetched with getState, which is enough for calling them.
  const previewContent = usePreviewContent(browseMode);
  const autoHeight = useAutoHeight(browseMode);
  const { setPreviewContent, setAutoHeight } = browseMode.getState();
  // BarMenu hands its focus handling to the content, and the group has to take both the ref and
  // the key handler for it to work. With tabIndex -1 the group can be focused by code without
  // becoming a stop for the Tab key.
  return (
    <BarMenu
      icon="layout"
      label={BOARD_TOOLBAR_WORDS.browseMode}
      tip={BOARD_TOOLBAR_WORDS.browseMode}
      count={0}
      canDropWords
      className="w-56"
    >
      {(focus) => (
        <div
          ref={focus.holdMenu}
          role="group"
          aria-label={BOARD_TOOLBAR_WORDS.browseMode}
          tabIndex={-1}
          onKeyDown={focus.onMenuKeyDown}
          className="p-1 outline-none"
        >
          <CheckRow checked={previewContent} onCheckedChange={setPreviewContent}>
            {BOARD_TOOLBAR_WORDS.previewContent}
          </CheckRow>
          <CheckRow checked={autoHeight} onCheckedChange={setAutoHeight}>
            {BOARD_TOOLBAR_WORDS.autoHeight}
          </CheckRow>
        </div>
      )}
    </BarMenu>
  );
}
