import { firstAmongItsPin } from '@velmora/core/board/cards/card-order';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { rowWith, type RowPatches } from '@velmora/core/custom-data/row/row-patch';
import type { DrawnGroup } from '../rows-list/drawn-groups';

type Rows = readonly CustomDataRow[];

/** The rows with their changes, without those that leave the list. Returns the same list if nothing is changed in it. */
export function rowsWith(rows: Rows, patches: RowPatches): Rows {
  if (patches.size === 0 || !rows.some(({ id }) => patches.has(id))) return rows;
  return rows.filter(({ id }) => !patches.get(id)?.leaves).map((row) => rowWith(row, patches.get(row.id)));
}

/** The groups with the changes of their rows. A row that was dragged is in its new group. `fieldId` groups the rows. */
export function groupsWith(
  groups: readonly DrawnGroup[],
  patches: RowPatches,
  fieldId: number | undefined,
): readonly DrawnGroup[] {
  const next = new Map(groups.map((group) => [group.token, group]));
  const put = (token: string, rows: Rows) => {
    const group = next.get(token)!;
    if (rows === group.rows) return;
    const count = group.count === null ? null : group.count + rows.length - group.rows.length;
    next.set(token, { ...group, rows, count });
  };
  for (const { token, rows } of groups) put(token, rowsWith(rows, patches));
  for (const [rowId, { movedTo }] of patches) {
    const from = [...next.values()].find(({ rows }) => rows.some(({ id }) => id === rowId));
    const to = movedTo && movedTo.fieldId === fieldId && next.get(movedTo.token);
    if (!from || !to || from === to) continue;
    const row = from.rows.find(({ id }) => id === rowId)!;
    put(
      from.token,
      from.rows.filter((each) => each !== row),
    );
    put(to.token, to.rows.toSpliced(firstAmongItsPin(to.rows, row), 0, row));
  }
  return [...next.values()];
}
