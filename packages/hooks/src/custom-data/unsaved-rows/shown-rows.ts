import { firstAmongItsPin } from '@velmora/core/board/cards/card-order';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { rowWith, type RowPatches } from '@velmora/core/custom-data/row/row-patch';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { groupTokenOfRow } from '@velmora/core/custom-table/row-grouping/row-group';

type Rows = readonly CustomDataRow[];

/** The rows with their changes, without those that leave the list. Returns the same list if nothing is changed in it. */
export function rowsWith(rows: Rows, patches: RowPatches): Rows {
  if (patches.size === 0 || !rows.some(({ id }) => patches.has(id))) return rows;
  return rows.filter(({ id }) => !patches.get(id)?.leaves).map((row) => rowWith(row, patches.get(row.id)));
}

interface Group {
  token: string;
  rows: Rows;
  count: number | null;
}

/** The groups with the changes of their rows. A row that was dragged is in its new group. `fieldId` groups the rows. */
export function groupsWith<OneGroup extends Group>(
  groups: readonly OneGroup[],
  patches: RowPatches,
  fieldId: number | undefined,
): readonly OneGroup[] {
  const dragged = new Map(
    [...patches].flatMap(([id, { movedTo }]) =>
      movedTo && movedTo.fieldId === fieldId ? [[id, movedTo.token]] : [],
    ),
  );
  return regrouped(
    groups.map((group) => withRows(group, rowsWith(group.rows, patches))),
    dragged,
  );
}

/**
 * By row id, the group to which a changed row will belong once it is saved. So the row is shown under its new
 * value, even in a list that was opened while it was being saved.
 */
export const groupsWhenSaved = (
  patches: RowPatches,
  field: CustomTableField | null,
): ReadonlyMap<string, string> =>
  new Map(
    [...patches].flatMap(([id, { field_values: values }]) =>
      field && values && field.id in values ? [[id, groupTokenOfRow({ field_values: values }, field)]] : [],
    ),
  );

/** Moves rows to other groups, whose tokens are given by row id. */
export function regrouped<OneGroup extends Group>(
  groups: readonly OneGroup[],
  moves: ReadonlyMap<string, string>,
): readonly OneGroup[] {
  const next = new Map(groups.map((group) => [group.token, group]));
  for (const [rowId, token] of moves) {
    const to = next.get(token);
    const from = [...next.values()].find(({ rows }) => rows.some(({ id }) => id === rowId));
    if (!from || !to || from === to) continue;
    const row = from.rows.find(({ id }) => id === rowId)!;
    next.set(
      from.token,
      withRows(
        from,
        from.rows.filter((each) => each !== row),
      ),
    );
    next.set(token, withRows(to, to.rows.toSpliced(firstAmongItsPin(to.rows, row), 0, row)));
  }
  return [...next.values()];
}

function withRows<OneGroup extends Group>(group: OneGroup, rows: Rows): OneGroup {
  if (rows === group.rows) return group;
  const count = group.count === null ? null : group.count + rows.length - group.rows.length;
  return { ...group, rows, count };
}
