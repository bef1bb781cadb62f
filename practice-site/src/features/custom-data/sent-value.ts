import { fieldIdOf } from '@velmora/core/custom-table/field-layout/field-layout';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { isShowCalculation } from '@velmora/core/custom-table/field/show-calculations';
import { seesEntry } from '@velmora/core/custom-table/table/field-access';
import { isBlankLikeTheServer } from '@velmora/core/custom-table/trim-like-the-server';
import { isColumnStatistic } from '@velmora/core/dataset/statistics/column-statistics';
import { statisticText } from '@velmora/core/dataset/statistics/statistic-text';
import type { Site } from '../../kit/site';
import { fieldValueKind, itemsOf } from './field-values';
import { figureOf } from './figures';
import { fieldsSeen, type RowReader } from './row-reader';
import { linkedRows, type StoredRow } from './stored-row';

/** A field's value as a response holds it. Undefined for an empty one. */
export function sentValue(site: Site, reader: RowReader, row: StoredRow, field: CustomTableField): unknown {
  if (field.type === 'rollup') return rolledUp(site, reader, row, field);
  return sentItems(site, reader, itemsOf(row, field), field);
}

export function sentItems(site: Site, reader: RowReader, items: unknown[], field: CustomTableField): unknown {
  if (field.type === 'relation') return sentLinks(site, reader, items);
  const { send } = fieldValueKind(field.type);
  const sent = items.map((item) => (send ? send(item, site) : item));
  return field.is_multiple && sent.length > 0 ? sent : sent[0];
}

/** Rows that the reader may not see are only counted. */
function sentLinks({ tables }: Site, reader: RowReader, ids: unknown[]) {
  const linked = linkedRows(tables, ids);
  const seen = linked.filter(reader.sees);
  if (linked.length === 0) return undefined;
  return {
    rows: seen.map((row) => ({ id: row.id, title: titleSeen(reader, row) ?? '' })),
    unseen: linked.length - seen.length,
  };
}

export const titleSeen = (reader: RowReader, row: StoredRow): string | null =>
  seesEntry(reader.wordsFor(row, null)?.fields, 'title') ? row.title : null;

/** A 彙總 field reads 標題 or one field of the rows that a 關聯 field of its own table links. */
function rolledUp(site: Site, reader: RowReader, row: StoredRow, field: CustomTableField) {
  const { rollup_calculation: calculation, rollup_read_field: read } = field;
  const table = site.tables.customTables.get(row.tableId)!;
  const relation = table.fields.find(({ id }) => id === field.rollup_relation_field_id);
  const target = site.tables.customTables.get(relation?.relation_table_id ?? '');
  if (!relation || !target || !calculation || !read) return undefined;

  const linked = linkedRows(site.tables, itemsOf(row, relation)).filter(reader.sees);
  const wanted = read === 'title' ? null : target.fields.find(({ id }) => id === fieldIdOf(read));
  if (wanted === undefined) return undefined;
  // What a reader may not see in the row itself is not told through another row either.
  const readable = linked.filter((each) =>
    wanted
      ? fieldsSeen(target, reader.wordsFor(each, null)).includes(wanted)
      : titleSeen(reader, each) !== null,
  );

  if (isColumnStatistic(calculation)) {
    const column = readable.map((each) => (wanted ? itemsOf(each, wanted) : titleItems(each)));
    const figure = figureOf(calculation, column);
    return { calculation, figure, words: statisticText(calculation, figure, { field: wanted }) };
  }
  if (!isShowCalculation(calculation)) return undefined;
  const wordsOf = (each: StoredRow) => (wanted ? wordsOfValue(site, each, wanted) : each.title);
  const shown = readable.filter(
    (each) => wordsOf(each) !== '' || (wanted && itemsOf(each, wanted).length > 0),
  );
  const values = shown.map((each) => (wanted ? sentValue(site, reader, each, wanted) : each.title));
  const isFirst = (value: unknown, at: number) =>
    calculation === 'show_values' ||
    values.findIndex((other) => JSON.stringify(other) === JSON.stringify(value)) === at;
  return {
    calculation,
    values: values.filter(isFirst),
    words: [...new Set(shown.map(wordsOf))].filter(Boolean).join('、'),
  };
}

export const titleItems = ({ title }: StoredRow): unknown[] => (isBlankLikeTheServer(title) ? [] : [title]);

export function wordsOfValue(site: Site, row: StoredRow, field: CustomTableField): string {
  const { wordsOf } = fieldValueKind(field.type);
  return wordsOf
    ? itemsOf(row, field)
        .map((item) => wordsOf(item, field, site))
        .filter(Boolean)
        .join('、')
    : '';
}
