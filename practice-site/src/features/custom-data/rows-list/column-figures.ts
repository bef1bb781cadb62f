/*
 * Turns the statistics chosen in a view's settings into figures, keyed by column token. The
 * reader's rights in that view decide which columns are included, and the caller decides which
 * rows count. A view without chosen statistics gives an empty object.
 */
import { fieldIdOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { seesEntry } from '@velmora/core/custom-table/table/field-access';
import type { ColumnFigures } from '@velmora/core/dataset/statistics/column-figures';
import { isColumnStatistic } from '@velmora/core/dataset/statistics/column-statistics';
import type { StoredView } from '../../table-view/stored-view';
import { figureOf } from '../figures';
import type { RowReader } from '../row-reader';
import { countedItems } from '../sent-value';
import type { StoredRow } from '../stored-row';

/** Calculates the statistics that the view shows under its columns, for these rows. */
export function columnFigures(reader: RowReader, view: StoredView, rows: StoredRow[]): ColumnFigures {
  const { site } = reader;
  const { fields } = site.tables.customTables.get(view.tableId)!;
  const seen = reader.rightsIn(view.id).fields;
  return Object.fromEntries(
    Object.entries(view.settings.column_statistics ?? {}).flatMap(([token, kind]) => {
      const field = fields.find(({ id }) => id === fieldIdOf(token));
      // A token without a field is kept only if it is `title`, so a statistic left over from a
      // removed field is dropped, as are unknown kinds and columns that the reader can't see.
      if (!isColumnStatistic(kind) || !seesEntry(seen, token) || (!field && token !== 'title')) return [];
      const column = rows.map((row) => countedItems(reader, row, field ?? 'title'));
      return [[token, { kind, value: figureOf(kind, column) }]];
    }),
  );
}
