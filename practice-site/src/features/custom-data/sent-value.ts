import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { RollupTarget } from '@velmora/core/custom-table/field/rollup-target';
import { isShowCalculation } from '@velmora/core/custom-table/field/show-calculations';
import { isBlankLikeTheServer } from '@velmora/core/custom-table/trim-like-the-server';
import { isColumnStatistic } from '@velmora/core/dataset/statistics/column-statistics';
import { NO_FIGURE, statisticText } from '@velmora/core/dataset/statistics/statistic-text';
import { fieldValueKind, itemsOf, shownItemsOf } from './field-values';
import { figureOf } from './figures';
import { rollupSource } from './rollup-source';
import type { RowReader } from './row-reader';
import { linkedRows, type StoredRow } from './stored-row';

/** A field's value as a response holds it. Undefined for an empty one. */
export function sentValue(
  reader: RowReader,
  row: StoredRow,
  field: CustomTableField,
  shownIn: readonly number[] = [],
): unknown {
  if (field.type === 'rollup') return rolledUp(reader, row, field, shownIn);
  if (field.type === 'formula') return reader.formulas.valueOf(row, field);
  return sentItems(reader, itemsOf(row, field), field);
}

export function sentItems(reader: RowReader, items: unknown[], field: CustomTableField): unknown {
  const { site } = reader;
  if (field.type === 'relation') return sentLinks(reader, items);
  const { send } = fieldValueKind(field.type);
  const sent = items.map((item) => (send ? send(item, site) : item));
  return field.is_multiple && sent.length > 0 ? sent : sent[0];
}

/** Rows that the reader may not see are only counted. */
function sentLinks(reader: RowReader, ids: unknown[]) {
  const { tables } = reader.site;
  const linked = linkedRows(tables, ids);
  const seen = linked.filter(reader.sees);
  if (linked.length === 0) return undefined;
  return {
    rows: seen.map((row) => ({ id: row.id, title: titleSeen(reader, row) ?? '' })),
    unseen: linked.length - seen.length,
  };
}

export const titleSeen = (reader: RowReader, row: StoredRow): string | null =>
  reader.seesCard(row, 'title') ? row.title : null;

/**
 * Calculates a 彙總 field, which reads the title or one field of the rows that a 關聯 field of its own table links.
 * `shownIn` contains the 彙總 fields that are already being calculated. These are left empty, because two of them may
 * read each other.
 */
function rolledUp(reader: RowReader, row: StoredRow, field: CustomTableField, shownIn: readonly number[]) {
  const { site } = reader;
  const calculation = field.rollup_calculation;
  const source = rollupSource(site.tables, row, field);
  if (!source || !calculation || shownIn.includes(field.id)) return undefined;
  const { target } = source;
  // A value that the reader may not see in the linked row must not be revealed by this row either.
  const readable = source.linked.filter(
    (each) =>
      reader.sees(each) && reader.seesCard(each, target === 'title' ? target : fieldTokenOf(target.id)),
  );

  if (isColumnStatistic(calculation)) {
    const column = readable.map((each) => countedItems(reader, each, target));
    const figure = figureOf(calculation, column);
    const words = statisticText(calculation, figure, { field: target === 'title' ? null : target });
    return { calculation, figure, words };
  }
  if (!isShowCalculation(calculation)) return undefined;
  const valueOf = (each: StoredRow) =>
    target === 'title' ? each.title : sentValue(reader, each, target, [...shownIn, field.id]);
  const shown = readable.flatMap((each) => {
    const value = valueOf(each);
    return value === undefined || value === ''
      ? []
      : [{ value, words: wordsOfValue(reader, each, target, [...shownIn, field.id]) }];
  });
  const values = shown.map(({ value }) => value);
  const isFirst = (value: unknown, at: number) =>
    calculation === 'show_values' ||
    values.findIndex((other) => JSON.stringify(other) === JSON.stringify(value)) === at;
  return {
    calculation,
    values: values.filter(isFirst),
    words: [...new Set(shown.map(({ words }) => words))].filter(Boolean).join('、'),
  };
}

/** The items of a row that a statistic counts. */
export const countedItems = (reader: RowReader, row: StoredRow, column: RollupTarget): unknown[] => {
  const { site } = reader;
  if (column === 'title') return titleItems(row);
  return column.type === 'formula' ? reader.formulas.itemsOf(row, column) : shownItemsOf(site, row, column);
};

export const titleItems = ({ title }: StoredRow): unknown[] => (isBlankLikeTheServer(title) ? [] : [title]);

export function wordsOfValue(
  reader: RowReader,
  row: StoredRow,
  column: RollupTarget,
  shownIn: readonly number[] = [],
): string {
  const { site } = reader;
  if (column === 'title') return row.title;
  if (column.type === 'rollup') {
    const words = rolledUp(reader, row, column, shownIn)?.words ?? '';
    return words === NO_FIGURE ? '' : words;
  }
  if (column.type === 'formula') return reader.formulas.wordsOf(row, column);
  const { wordsOf } = fieldValueKind(column.type);
  return wordsOf
    ? itemsOf(row, column)
        .map((item) => wordsOf(item, column, site))
        .filter(Boolean)
        .join('、')
    : '';
}
