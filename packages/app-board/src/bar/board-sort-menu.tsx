/*
 * Gives the shared sort menu the order and the grouping of the board, read from the stores in its
 * context.
 */
import { PageSortMenu } from '@velmora/app-shared/custom-table/row-order/page-sort-menu';
import { SEVERAL_VIEWS_GROUPING_LINE } from '@velmora/core/custom-table/row-grouping/row-grouping';
import { useBoardGrouped, useBoardOrder } from '@velmora/hooks/board/use-board';
import { useActiveViewIds } from '@velmora/hooks/table-view/picks/view-pick-store';
import { useBoard } from '../board-context';

export function BoardSortMenu({ disabled }: { disabled: boolean }) {
  const { stores } = useBoard();
  const order = useBoardOrder(stores);
  const isGrouped = useBoardGrouped(stores);
  // Grouping needs exactly one active view. With two, for example, the menu receives the line that
  // explains why it is disabled.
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
