import { RowFilterButton } from '@velmora/app-shared/custom-table/row-filter/row-filter-button';
import { RowSearchBox } from '@velmora/app-shared/table-view/row-search-box';
import { BOARD_TOOLBAR_WORDS } from '@velmora/core/board/board-words';
import type { ViewRowFilters } from '@velmora/hooks/custom-table/row-filter/use-view-row-filters';
import type { ReactNode } from 'react';
import { useBoard } from '../board-context';
import { BoardSortMenu } from './board-sort-menu';
import { BrowseModeMenu } from './browse-mode-menu';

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
