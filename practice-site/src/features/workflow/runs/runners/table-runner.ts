import { fieldTypeTraits } from '@velmora/core/custom-table/field/field-type-traits';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { ownValue } from '@velmora/core/value/own-value';
import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { DEFINE_MODE, mapperValueOf } from '@velmora/core/workflow/node-form/choices/mapper-value';
import { wholeNumberIn } from '@velmora/core/workflow/node-form/field-values';
import { enabledFieldsOf, type StoredTable } from '../../../custom-table/stored-table';
import { tableRights } from '../../../custom-table/table-rights';
import { markChanged } from '../../../custom-data/change-marks';
import { itemsOf, readValue } from '../../../custom-data/field-values';
import { tellOfChange } from '../../../custom-data/row-changes';
import { rowHistory } from '../../../custom-data/row-history';
import { createRowReader, type RowReader } from '../../../custom-data/row-reader';
import { sortRows } from '../../../custom-data/rows-list/sort-rows';
import { wordsOfValue } from '../../../custom-data/sent-value';
import { rowsOfTable, type StoredRow } from '../../../custom-data/stored-row';
import { itemsIn, textsOf } from '../../../custom-data/transfer/cell-values';
import { mayLink, writeItems } from '../../../custom-data/write-values';
import { asWorkflow, tableFor } from '../../node-form/site-choices';
import type { EngineItem } from '../engine-items';
import { NodeFailure, type NodeRunner, type NodeWork, type Values } from '../node-work';

const MOST_ROWS = 1000;
const TITLE = '標題';

/** Reads and writes real rows, with the rights of the workflow. */
export const tableRows: NodeRunner = async (work) => {
  const { site, workflow, items, workedOut, workedOutOnce } = work;
  const reader = createRowReader(site, asWorkflow(workflow.id));

  if (work.parameters.operation === 'read') {
    const values = await workedOutOnce();
    const table = askedTable(work, values);
    return [
      foundRows(reader, table, values).map((row) => ({
        ...itemOfRow(reader, row),
        from: items[0],
      })),
    ];
  }
  // Every item is checked before any is written, or another try would make the first rows again.
  const writes = (await workedOut()).map((values, at) =>
    plannedRow(work, reader, askedTable(work, values), values, items[at]!),
  );
  return [writes.map((write, at) => ({ ...itemOfRow(reader, write()), from: items[at] }))];
};

function askedTable({ site, workflow }: NodeWork, { table: locator }: Values): StoredTable {
  const table = tableFor(site, workflow.id, locator);
  if (!table) throw new NodeFailure('找不到這個資料表，或是它沒有開放給這個工作流。');
  return table;
}

function foundRows(reader: RowReader, table: StoredTable, values: Values): StoredRow[] {
  const { site } = reader;
  const words = cellText(values.search).trim().toLowerCase();
  const rows = rowsOfTable(site.tables, table.id).filter(
    (row) => !row.trashedAt && !row.archivedAt && reader.sees(row) && row.title.toLowerCase().includes(words),
  );
  const fields = enabledFieldsOf(table);
  const field = fields.find(({ id }) => String(id) === cellText(values.sortBy));
  const orders = field ? [{ key: String(field.id), direction: 'asc' as const }] : [];
  const limit = Math.min(Math.max(wholeNumberIn(values.limit) ?? 50, 1), MOST_ROWS);
  return sortRows(site, rows, orders, fields, false).slice(0, limit);
}

/** Throws for a row that cannot be written. Returns the function that writes it. */
function plannedRow(
  { site, workflow, parameters }: NodeWork,
  reader: RowReader,
  table: StoredTable,
  values: Values,
  { json }: EngineItem,
): () => StoredRow {
  const { customRows } = site.tables;
  const held = parameters.operation === 'update' ? customRows.get(cellText(values.row).trim()) : undefined;
  if (parameters.operation === 'update') {
    if (!held || held.tableId !== table.id || held.trashedAt || !reader.sees(held))
      throw new NodeFailure('這個資料表裡找不到要修改的資料。');
    if (!reader.may(held, 'edit')) throw new NodeFailure('這個工作流不能修改這筆資料。');
  } else if (!tableRights.may(site, asWorkflow(workflow.id), table.id, 'create_rows')) {
    throw new NodeFailure(`這個工作流不能在「${table.name}」新增資料。`);
  }

  const { title: titled, columns } = columnValues(table, values.columns, json);
  const title = cellText(values.title) || titled;
  const written = columns.map(([field, value]) => [field, itemsFor(reader, field, value)] as const);
  return () => {
    const id = held?.id ?? site.services.customData.addRow(table.id, { ownerId: workflow.ownerId });
    rowHistory.track(site, id, { workflowName: workflow.name }, () => {
      for (const tableId of writeItems(site, id, new Map(written))) markChanged(site, tableId, 'rows');
      tellOfChange(site, id, ['title', 'values'], null, title === '' ? {} : { title });
    });
    return customRows.get(id)!;
  };
}

/** The columns to write: those that the form fills one by one, or those with the same name as a key of the item. */
function columnValues(table: StoredTable, mapper: unknown, json: unknown) {
  const { mode, values } = mapperValueOf(mapper);
  const byName = mode !== DEFINE_MODE;
  const source = byName ? (isPlainRecord(json) ? json : {}) : values;
  const columns = enabledFieldsOf(table)
    .filter(({ type }) => fieldTypeTraits(type).takesWrites)
    .flatMap((field) => {
      const value = ownValue(source, byName ? field.name : String(field.id));
      return value === undefined ? [] : [[field, value] as const];
    });
  return { columns, title: byName ? cellText(ownValue(source, TITLE)) : '' };
}

/**
 * Converts a value to the form in which the field stores it. The value is what the field's own input returns, or a text
 * from an Expression. Throws if it does not fit the field.
 */
function itemsFor(reader: RowReader, field: CustomTableField, value: unknown): unknown[] {
  const { site } = reader;
  const items = readValue(site, field, value);
  const links = (ids: unknown[]) =>
    ids.every((id) => {
      const row = site.tables.customRows.get(String(id));
      return row && reader.sees(row) && mayLink(reader, field, row);
    });
  if (typeof items !== 'string' && (field.type !== 'relation' || links(items))) return items;

  const texts = textsOf(cellText(value), field).map((text) => itemsIn(site, text, field));
  if (texts.length > 0 && texts.every((each) => each !== null)) return texts.flat();
  throw new NodeFailure(`「${field.name}」：${typeof items === 'string' ? items : '不能關聯這筆資料。'}`);
}

/**
 * Returns a row as an item with one key for each field, named like the field. Single numbers and check boxes keep their
 * type. All other values become the texts that people see in the table.
 */
function itemOfRow(reader: RowReader, row: StoredRow): EngineItem {
  const { site } = reader;
  const table = site.tables.customTables.get(row.tableId)!;
  const values = enabledFieldsOf(table).map((field) => {
    const items = itemsOf(row, field);
    const isPlain = !field.is_multiple && (field.type === 'number' || field.type === 'checkbox');
    const value = isPlain ? (items[0] ?? null) : wordsOfValue(reader, row, field);
    return [field.name, value] as const;
  });
  return { json: { id: row.id, [TITLE]: row.title, ...Object.fromEntries(values) } };
}
