import { SortMenu } from '@velmora/app-shared/custom-table/row-order/sort-menu';
import { SortMenuButton } from '@velmora/app-shared/custom-table/row-order/sort-menu-button';
import {
  SEVERAL_VIEWS_GROUPING_LINE,
  sortMenuCount,
} from '@velmora/core/custom-table/row-grouping/row-grouping';
import { useBoardGrouped, useBoardSortLines } from '@velmora/hooks/board/use-board';
import { useRowGroups } from '@velmora/hooks/custom-data/rows-list/drawn-groups';
import type { PopoverFocus } from '@velmora/hooks/shared/popover-focus';
import { useActiveViewIds } from '@velmora/hooks/table-view/picks/view-pick-store';
import { useBoard } from '../board-context';

export function BoardSortMenu({ disabled }: { disabled: boolean }) {
  const { lines, grouping } = useBoardSortLines(useBoard().stores);
  return (
    <SortMenuButton disabled={disabled} count={disabled ? 0 : sortMenuCount(lines, grouping)}>
      {(focus) => <OpenSortMenu focus={focus} />}
    </SortMenuButton>
  );
}

/** Apart, since a closed menu need not follow the groups. */
function OpenSortMenu({ focus }: { focus: PopoverFocus }) {
  const { stores } = useBoard();
  const { sort, pick, toggleHiddenGroup, setHideEmptyGroups } = stores;
  const { offers, lines, groupOffers, grouping, groupField } = useBoardSortLines(stores);
  const isOnePicked = useActiveViewIds(pick).length === 1;
  const isGrouped = useBoardGrouped(stores);
  const groups = useRowGroups(stores.groups);

  return (
    <SortMenu
      focus={focus}
      sort={{ offers, lines, onDirection: sort.setDirection, onMove: sort.move, onClear: sort.clear }}
      grouping={{
        offers: groupOffers,
        value: grouping,
        onChange: sort.setGrouping,
        disabledReason: isOnePicked ? null : SEVERAL_VIEWS_GROUPING_LINE,
        groups: isGrouped && groupField ? { field: groupField, list: groups } : null,
        onToggleHidden: toggleHiddenGroup,
        onHideEmpty: setHideEmptyGroups,
      }}
    />
  );
}
