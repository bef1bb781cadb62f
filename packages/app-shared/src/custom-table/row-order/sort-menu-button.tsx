import { SORT_MENU_WORDS } from '@velmora/core/custom-table/row-order/sort-menu-words';
import type { PopoverFocus } from '@velmora/hooks/shared/popover-focus';
import type { ReactNode } from 'react';
import { BarMenu } from '../../table-view/bar-menu';

interface SortMenuButtonProps {
  disabled?: boolean;
  /** See `sortMenuCount`. */
  count: number;
  /** Draws the `SortMenu`. */
  children: (focus: PopoverFocus) => ReactNode;
}

/** The 排序 button on the bar of a page of views. */
export const SortMenuButton = (props: SortMenuButtonProps) => (
  <BarMenu
    {...props}
    icon="chevronUpDown"
    label={SORT_MENU_WORDS.sort}
    tip={SORT_MENU_WORDS.hint}
    className="w-88 max-w-[calc(100vw-2rem)]"
  />
);
