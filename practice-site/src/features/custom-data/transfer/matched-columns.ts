import { fieldIdOf, fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { builtinNamesOf } from '@velmora/core/custom-table/table/builtin-names';
import { editsEntry, seesEntry } from '@velmora/core/custom-table/table/field-access';
import type { StoredTable } from '../../custom-table/stored-table';
import type { CardRights } from '../../table-view/card-rights';
import { fieldsSeen } from '../row-reader';
import { takesImport } from './cell-values';

export type Column = 'title' | 'content' | CustomTableField;

/** The columns that somebody sees, in the order of an export, each with the name by which an import finds it. */
export function columnsSeen(
  table: StoredTable,
  rights: CardRights | null,
): { name: string; column: Column }[] {
  const names = builtinNamesOf({ title: table.title_label, content: table.content_label });
  const builtin = (['title', 'content'] as const).filter((token) => seesEntry(rights?.fields, token));
  return [
    ...builtin.map((column) => ({ name: names[column], column })),
    ...fieldsSeen(table, rights).map((column) => ({ name: column.name.trim(), column })),
  ];
}

export interface MatchedColumn {
  name: string;
  /** The position of the column in the file. */
  at: number;
  /** `title`, `content` or the field's token. Null for a column that the table does not have. */
  token: string | null;
  use: 'taken' | 'unknown' | 'skipped' | 'not_editable';
}

/**
 * Finds the field of each column of a file. If several fields have the same name, the second column of that name
 * belongs to the second one.
 */
export function matchColumns(
  header: string[],
  table: StoredTable,
  rights: CardRights | null,
): MatchedColumn[] {
  const left = columnsSeen(table, rights);
  return header.map((name, at): MatchedColumn => {
    const found = left.findIndex((each) => each.name === name);
    if (found < 0) return { name, at, token: null, use: 'unknown' };
    const [{ column }] = left.splice(found, 1) as [(typeof left)[number]];
    const token = typeof column === 'string' ? column : fieldTokenOf(column.id);
    if (typeof column !== 'string' && !takesImport(column)) return { name, at, token, use: 'skipped' };
    return { name, at, token, use: editsEntry(rights?.fields, token) ? 'taken' : 'not_editable' };
  });
}

export const fieldOf = (table: StoredTable, token: string | null): CustomTableField | undefined =>
  table.fields.find(({ id }) => token !== null && id === fieldIdOf(token));
