/*
 * Presents Row Groups through the same interface as the ungrouped list. A change is applied at
 * once to the group that holds the row, and the groups are read again where the local result may
 * be incomplete.
 */
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { groupTokenOfRow } from '@velmora/core/custom-table/row-grouping/row-group';
import { createListOfGroups } from '../../custom-data/rows-list/list-of-groups';
import type { RowGroups } from '../../custom-data/rows-list/row-groups';
import { takeOffFrom } from './grid-rows';
import type { GridRowsSource } from './rows-source';

/** The rows of the grid in Row Groups. `list` contains the rows of all groups, in the order in which they are shown. */
export function createGroupedRows(
  groups: RowGroups,
  /** Null if the table no longer has the field. */
  groupField: () => CustomTableField | null,
): GridRowsSource {
  const list = createListOfGroups(groups);

  const groupHolding = (rowId: string) =>
    groups.store
      .getState()
      .groups.find(({ batches }) => batches.store.getState().rows.some(({ id }) => id === rowId));
  // Null if the field is gone. The row then cannot be assigned to a group, so callers read
  // everything again.
  const tokenOf = (row: CustomDataRow) => {
    const field = groupField();
    return field && groupTokenOfRow(row, field);
  };
  const readAgain = () => void groups.reread();

  return {
    list,
    read: groups.load,
    // Does nothing, because further rows are read for each group separately.
    async readNext() {},
    async retry() {
      await groups.load();
    },

    replace(fresh) {
      const holder = groupHolding(fresh.id);
      const token = tokenOf(fresh);
      if (token === null) return readAgain();
      holder?.batches.replace(fresh);
      // The row now belongs to another group, or no loaded group contained it.
      if (holder?.token !== token) readAgain();
    },

    created(fresh) {
      const token = tokenOf(fresh);
      if (token === null) return readAgain();
      // The group may not exist yet. The reread below then brings it.
      groups.groupOf(token)?.batches.addCreated(fresh);
      groups.recount();
      readAgain();
    },

    async takeOff(rowId, send) {
      const holder = groupHolding(rowId);
      if (holder) {
        await takeOffFrom(holder.batches, rowId, send);
        groups.recount();
      } else {
        // An unloaded row has no group to correct here, so the counts must come from the site.
        await send();
        readAgain();
      }
    },

    forget: groups.forget,
    forgetCount: () => groups.store.setState({ rowCount: null }),
  };
}
