/*
 * Each toggle computes the new setting, hands it to `keepGrouping`, and then opens the group if
 * nothing hides it any more.
 */
import {
  setHideEmpty,
  toggleFolded,
  toggleHidden,
  type RowGroupingSetting,
} from '@velmora/core/custom-table/row-grouping/row-grouping';
import type { SortActions } from '../../custom-table/row-order/sort-actions';
import type { RowGroups } from './row-groups';

/** Hides and collapses groups. The rows of a group are only read when it is shown. */
export interface GroupToggles {
  toggleHiddenGroup(token: string): void;
  toggleFoldedGroup(token: string): void;
  setHideEmptyGroups(on: boolean): void;
}

export function createGroupToggles(
  { grouping, keepGrouping }: Pick<SortActions, 'grouping' | 'keepGrouping'>,
  { openGroup }: Pick<RowGroups, 'openGroup'>,
): GroupToggles {
  const toggle =
    (change: (held: RowGroupingSetting, token: string) => RowGroupingSetting) => (token: string) => {
      const { hidden, folded } = change(grouping(), token);
      keepGrouping({ ...grouping(), hidden, folded });
      // Both lists count: a group that is unfolded while still in `hidden` is not opened. The read
      // is not awaited, so the toggle returns at once.
      if (!hidden.includes(token) && !folded.includes(token)) void openGroup(token);
    };
  return {
    toggleHiddenGroup: toggle(toggleHidden),
    toggleFoldedGroup: toggle(toggleFolded),
    // Unlike the toggles, this opens no group.
    setHideEmptyGroups: (on) => keepGrouping(setHideEmpty(grouping(), on)),
  };
}
