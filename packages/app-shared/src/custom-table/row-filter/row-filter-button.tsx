import { ROW_FILTER_WORDS } from '@velmora/core/custom-table/row-filter/row-filter-words';
import { BarMenu } from '../../table-view/bar-menu';
import { RowFilterMenu, showsTabs, type RowFilterMenuProps } from './row-filter-menu';

interface RowFilterButtonProps extends Omit<RowFilterMenuProps, 'focus'> {
  disabled?: boolean;
}

/** The 篩選 button on the bar of a page of views. */
export function RowFilterButton({ disabled = false, ...menu }: RowFilterButtonProps) {
  const { tabs, view } = menu;
  return (
    <BarMenu
      icon="filter"
      label={ROW_FILTER_WORDS.filter}
      tip={ROW_FILTER_WORDS.filter}
      count={tabs.reduce((sum, { count }) => sum + count, view === 'rows' ? 0 : 1)}
      disabled={disabled}
      className={`max-w-[calc(100vw-2rem)] ${showsTabs(tabs) ? 'w-120' : 'w-72'}`}
    >
      {(focus) => <RowFilterMenu {...menu} focus={focus} />}
    </BarMenu>
  );
}
