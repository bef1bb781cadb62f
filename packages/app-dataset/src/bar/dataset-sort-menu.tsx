/*
 * Draws the sort button with the number of settings in use, and the menu that it opens. Both take
 * the sort lines and the grouping from the dataset's stores, and the menu's handlers are functions
 * of those stores, so a change comes back to both through them.
 */
import { SortMenu } from '@velmora/app-shared/custom-table/row-order/sort-menu';
import { SortMenuButton } from '@velmora/app-shared/custom-table/row-order/sort-menu-button';
import { sortMenuCount } from '@velmora/core/custom-table/row-grouping/row-grouping';
import { useRowGroups } from '@velmora/hooks/custom-data/rows-list/drawn-groups';
import { useDatasetSortLines, usePickedDatasetView } from '@velmora/hooks/dataset/use-dataset-view';
import type { PopoverFocus } from '@velmora/hooks/shared/popover-focus';
import { useDataset } from '../dataset-context';

export function DatasetSortMenu({ disabled }: { disabled: boolean }) {
  const { stores } = useDataset();
  const { lines, grouping } = useDatasetSortLines(stores);
  // A disabled button shows 0, even if sort lines or a grouping are set.
  return (
    <SortMenuButton disabled={disabled} count={disabled ? 0 : sortMenuCount(lines, grouping)}>
      {(focus) => <OpenSortMenu focus={focus} />}
    </SortMenuButton>
  );
}

/** Apart, since a closed menu need not follow the groups. */
function OpenSortMenu({ focus }: { focus: PopoverFocus }) {
  const { stores } = useDataset();
  const { sort, toggleHiddenGroup, setHideEmptyGroups } = stores;
  const { table } = usePickedDatasetView(stores);
  const { offers, lines, groupOffers, grouping } = useDatasetSortLines(stores);
  const groups = useRowGroups(stores.groups);
  // The grouping names its field by text, so the id is compared as text: 12 matches '12'. If the
  // table or the field is not found, the menu gets null instead of a list of groups.
  const groupField = table?.fields.find(({ id }) => String(id) === grouping.field);

  return (
    <SortMenu
      focus={focus}
      sort={{ offers, lines, onDirection: sort.setDirection, onMove: sort.move, onClear: sort.clear }}
      grouping={{
        offers: groupOffers,
        value: grouping,
        onChange: sort.setGrouping,
        disabledReason: null,
        groups: groupField ? { field: groupField, list: groups } : null,
        onToggleHidden: toggleHiddenGroup,
        onHideEmpty: setHideEmptyGroups,
      }}
    />
  );
}
