import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { sortMenuCount } from '@velmora/core/custom-table/row-grouping/row-grouping';
import { SORT_MENU_WORDS } from '@velmora/core/custom-table/row-order/sort-menu-words';
import { useRowGroups } from '@velmora/hooks/custom-data/rows-list/drawn-groups';
import type { RowGroups } from '@velmora/hooks/custom-data/rows-list/row-groups';
import type { ShownOrder } from '@velmora/hooks/custom-table/row-order/shown-order';
import type { SortActions } from '@velmora/hooks/custom-table/row-order/sort-actions';
import type { PopoverFocus } from '@velmora/hooks/shared/popover-focus';
import { BarMenu } from '../../table-view/bar-menu';
import { SortMenu } from './sort-menu';

interface PageSortMenuProps {
  stores: {
    sort: SortActions;
    groups: RowGroups;
    toggleHiddenGroup(token: string): void;
    setHideEmptyGroups(on: boolean): void;
  };
  order: ShownOrder;
  /** The field by which the rows are grouped now. */
  groupedBy: CustomTableField | null;
  /** The reason why no Group Field can be picked. Null if one can. */
  groupingDisabledReason?: string | null;
  disabled?: boolean;
}

/** The 排序 button in the toolbar of a page whose rows can also be grouped. */
export const PageSortMenu = (props: PageSortMenuProps) => (
  <BarMenu
    icon="chevronUpDown"
    label={SORT_MENU_WORDS.sort}
    tip={SORT_MENU_WORDS.hint}
    className="w-88 max-w-[calc(100vw-2rem)]"
    disabled={props.disabled}
    count={props.disabled ? 0 : sortMenuCount(props.order.lines, props.order.grouping)}
  >
    {(focus) => <OpenMenu {...props} focus={focus} />}
  </BarMenu>
);

/** This is a separate component, so that a closed menu does not follow the groups. */
function OpenMenu(props: PageSortMenuProps & { focus: PopoverFocus }) {
  const { stores, order, groupedBy, groupingDisabledReason = null, focus } = props;
  const { sort, toggleHiddenGroup, setHideEmptyGroups } = stores;
  const { offers, lines, groupOffers, grouping } = order;
  const groups = useRowGroups(stores.groups);
  return (
    <SortMenu
      focus={focus}
      sort={{ offers, lines, onDirection: sort.setDirection, onMove: sort.move, onClear: sort.clear }}
      grouping={{
        offers: groupOffers,
        value: grouping,
        onChange: sort.setGrouping,
        disabledReason: groupingDisabledReason,
        groups: groupedBy && { field: groupedBy, list: groups },
        onToggleHidden: toggleHiddenGroup,
        onHideEmpty: setHideEmptyGroups,
      }}
    />
  );
}
