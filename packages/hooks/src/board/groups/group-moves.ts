import {
  acceptsDrop,
  GROUP_MOVE_WORDS,
  groupMoveValues,
  mayMoveCard,
} from '@velmora/core/board/groups/group-move';
import type { CustomDataRow, FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import type { RowSaveOptions } from '@velmora/core/custom-data/row/row-requests';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { groupTokenOfRow } from '@velmora/core/custom-table/row-grouping/row-group';
import { errorMessage } from '@velmora/core/http/failure-lines';
import type { BoardView } from '@velmora/core/table-view/table-view';
import type { RowGroups } from '../../custom-data/rows-list/row-groups';
import type { UnsavedRows } from '../../custom-data/unsaved-rows/unsaved-rows';
import { rowIn } from '../../custom-data/rows-list/row-batches';

export interface GroupMovesParts {
  groups: RowGroups;
  unsaved: UnsavedRows;
  groupField(): CustomTableField | null;
  /** The shown view, if there is exactly one. */
  view(): BoardView | null;
  /** Cards in 封存 and 垃圾桶 cannot be moved. */
  mayMove(): boolean;
  save(rowId: string, values: FieldValues, options: RowSaveOptions): Promise<CustomDataRow>;
  warn(line: string): void;
}

export type GroupMoves = ReturnType<typeof createGroupMoves>;

/**
 * Moves cards from one column to another. A drag only contains the id of the row and the token of its column.
 * Everything else is read when it is needed.
 */
export function createGroupMoves(parts: GroupMovesParts) {
  const { groups, unsaved, groupField, view, mayMove, save, warn } = parts;

  /** The card, and the group in which it is shown. */
  const cardNow = (rowId: string) => {
    const held = groups.groupWith(rowId);
    const row = held && rowIn(held.batches, rowId);
    if (!row) return null;
    const field = groupField();
    return { row, group: (field && groups.groupOf(groupTokenOfRow(unsaved.shown(row), field))) || held };
  };

  const movable = (rowId: string) => {
    const [field, card] = [groupField(), cardNow(rowId)];
    return mayMove() && !!field && !!card && mayMoveCard(card.row, field, card.group.key);
  };
  const accepts = (rowId: string, toToken: string) => {
    const [field, card, to] = [groupField(), cardNow(rowId), groups.groupOf(toToken)];
    if (!field || !card || !to || !movable(rowId)) return false;
    return acceptsDrop(card.row, field, card.group.key, to.key, view());
  };

  return {
    movable,
    accepts,
    async move(rowId: string, toToken: string): Promise<void> {
      if (!accepts(rowId, toToken)) return;
      const field = groupField()!;
      const values = groupMoveValues(field, toToken, groups.groupOf(toToken));
      const patch = { field_values: values, movedTo: { fieldId: field.id, token: toToken } };
      try {
        await unsaved.save(rowId, patch, () => save(rowId, values, { isPatient: true }));
      } catch (error) {
        warn(errorMessage(error, GROUP_MOVE_WORDS.failed, GROUP_MOVE_WORDS.unsure));
        if (groupField()?.id === field.id) await groups.reread();
      }
    },
  };
}
