/*
 * Adds the rows of a checked CSV file to its table in batches, and keeps progress, warnings and
 * outcome in the import's record. `runImport` marks the record as running, lets `addRows` do the
 * work, and then settles the record, the file and the notices whether that succeeded or not.
 * `addRows` works out rights, columns and fields again for each batch, and can extend a choice
 * field through `addOption`. Counts live in the record from row to row, while warnings are
 * gathered in memory and copied there. The settings and the file must be stored before the run.
 */
import { CUSTOM_TABLE_OPTION_COLORS } from '@velmora/core/custom-table/option-colors/option-colors';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { tableChannelName } from '@velmora/core/custom-table/table/table-channel';
import type { ImportSettings, ImportWarning } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import { randomUUID } from 'node:crypto';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import { Refusal, refusal } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import { bodyOfMarkdown } from '../../../shared/live-body/markdown-body';
import { NOT_ALLOWED } from '../../../shared/permission/rights';
import { patchField } from '../../custom-table/stored-table';
import { tableRights } from '../../custom-table/table-rights';
import { markChanged } from '../change-marks';
import type { StoredView } from '../../table-view/stored-view';
import { createRowReader, type RowReader } from '../row-reader';
import { setItems } from '../write-values';
import { isDayFirst, itemsIn, textsOf } from './cell-values';
import { readCsvFile } from './csv-file';
import { fieldOf, matchColumns, type MatchedColumn } from './matched-columns';
import { createPeopleMatches } from './people-matches';

declare module '../../../kit/feature' {
  interface SiteRows {
    tableImports: StoredImport;
  }
}

/**
 * The status goes from `checked` to `queued` and `running`, and ends as `finished` or `failed`. No
 * step leads back, so an import that failed halfway cannot be started again from its record.
 */
interface StoredImport {
  id: string;
  tableId: string;
  personId: string;
  /** The view through which the person imports. */
  view: ViewRef | null;
  /** An import that is `checked` but not started yet is in no list. */
  status: 'checked' | 'queued' | 'running' | 'finished' | 'failed';
  /** The stored file, which is deleted once the import has ended. */
  fileId: string;
  settings: ImportSettings | null;
  startedAt: string;
  counts: { rows: number; options: number };
  warnings: ImportWarning[];
  failure: string | null;
}

/** After this many rows, the import pauses, so that the site can handle other requests. */
const ROWS_AT_ONCE = 50;
const MOST_WARNINGS = 100;
const MOST_DETAIL = 60;

/** The view through which the person imports. Null if they can no longer open it. */
export const viewOfImport = (reader: RowReader, { tableId, view }: StoredImport): StoredView | null =>
  reader.openViews(tableId).find(({ id }) => id === view?.id) ?? null;

const INTERRUPTED = '匯入中斷了，只匯入了一部分。';

/** Marks the imports as failed that were running when the site stopped. */
export function failInterruptedImports({ tables: { tableImports }, files }: Site): void {
  for (const { id, status, fileId } of tableImports.all()) {
    // Queued imports are failed along with running ones, and both lose their file. Checked ones
    // are left alone, so that they can still be started.
    if (status !== 'queued' && status !== 'running') continue;
    tableImports.patch(id, { status: 'failed', failure: INTERRUPTED });
    files.remove(fileId);
  }
}

/** Adds the rows of a checked file. At the end, the person and the windows that show the table are notified. */
export async function runImport(site: Site, id: string): Promise<void> {
  const { tableImports, customTables, notifications } = site.tables;
  const started = tableImports.patch(id, { status: 'running' })!;
  const { tableId, personId, view } = started;
  // The import counts as failed until `addRows` has returned. If an unexpected error ends it, this
  // is the text that gets stored.
  const ended: Partial<StoredImport> = {
    status: 'failed',
    failure: '匯入中斷了，沒有匯入的資料可以再匯入一次。',
  };
  try {
    await addRows(site, started);
    ended.status = 'finished';
    ended.failure = null;
  } catch (fault) {
    // An unexpected error goes on to the caller, but the `finally` block runs first, so the record
    // does not stay at `running`.
    if (!(fault instanceof Refusal)) throw fault;
    ended.failure = fault.message;
  } finally {
    // The counts come from the record as it is now, since `addRows` and `addOption` raised them
    // there during the run.
    const { counts } = tableImports.patch(id, ended)!;
    site.files.remove(started.fileId);
    // This is done only once, because every device then reads its lists again.
    markChanged(site, tableId, 'rows');
    const succeeded = ended.status === 'finished';
    const name = customTables.get(tableId)?.name ?? '';
    notifications.put({
      id: randomUUID(),
      personId,
      read: false,
      icon: 'upload',
      title: succeeded ? '匯入完成' : '匯入失敗',
      body: succeeded ? `「${name}」新增了 ${counts.rows} 筆資料。` : `「${name}」：${ended.failure}`,
      createdAt: site.time(),
      go: view && { app: view.kind, view_id: view.id },
    });
    site.live.broadcast(tableChannelName(tableId), 'import.finished', { succeeded });
  }
}

async function addRows(site: Site, started: StoredImport): Promise<void> {
  const { id, tableId, personId, fileId, settings } = started;
  const { tableImports, customTables } = site.tables;
  // A missing file becomes an empty one, which `readCsvFile` refuses, so the import ends as failed
  // with a message.
  const file = readCsvFile(site.files.bytes(fileId) ?? new Uint8Array());
  const { options, people: ways } = settings!;
  const matches = createPeopleMatches(site, tableId);
  const warnings = createWarnings();
  for (const line of file.wrongLines) warnings.add('line_not_read', null, `第 ${line} 行`);

  // The list shows the newest row first, so the first line of the file is added last.
  const rows = file.rows.toReversed();
  // The order of day and month is settled once per column over the whole file. Per batch,
  // `5/7/2026` could be read differently from one batch to the next.
  const daysFirst = file.columns.map((_, at) => isDayFirst(rows.map((cells) => cells[at]!)));
  for (let done = 0; done < rows.length; done += ROWS_AT_ONCE) {
    await site.pause(100);
    const reader = createRowReader(site, personId);
    const table = customTables.get(tableId);
    // Rights, fields and choices may have changed meanwhile.
    if (!table || !tableRights.may(site, personId, tableId, 'create_rows')) throw refusal(403, NOT_ALLOWED);
    const seenThrough = reader.rightsFor({ tableId }, viewOfImport(reader, started));
    // Matching again for this batch means that a field renamed meanwhile leaves its column
    // `unknown`, and its cells are then passed over.
    const columns = matchColumns(file.columns, table, seenThrough);
    const mayAddOptions = options === 'add' && tableRights.may(site, personId, tableId, 'edit_fields');

    for (const cells of rows.slice(done, done + ROWS_AT_ONCE)) {
      // Gives an empty text if the file has no such column or the person may not edit it, so the
      // row is still added.
      const cellOf = (token: string) => {
        const column = columns.find((each) => each.token === token && each.use === 'taken');
        return column ? cells[column.at]! : '';
      };
      const content = cellOf('content');
      const rowId = site.services.customData.addRow(tableId, {
        ownerId: personId,
        title: cellOf('title'),
        ...(content && { content: bodyOfMarkdown(content) }),
      });
      for (const column of columns) {
        const items = itemsOfCell(column, cells[column.at]!);
        if (items.length > 0) setItems(site, rowId, fieldOf(table, column.token)!.id, items);
      }
      // Read after the cells, because `addOption` may have raised `options` for this very row, and
      // older counts would overwrite that.
      const { counts } = tableImports.get(id)!;
      tableImports.patch(id, { counts: { ...counts, rows: counts.rows + 1 }, warnings: warnings.all() });
    }

    function itemsOfCell({ name, at, token, use }: MatchedColumn, cell: string): unknown[] {
      // The field is looked up anew for each cell, so that an option added for an earlier cell is
      // found here and not added twice.
      const field = fieldOf(customTables.get(tableId)!, token);
      if (!field || cell.trim() === '') return [];
      if (use === 'not_editable') warnings.add('field_not_editable', name, null);
      if (use !== 'taken') return [];
      return textsOf(cell, field).flatMap((text) => {
        const items = itemsOfText(field, text, daysFirst[at]!);
        if (!items) warnings.add('value_not_taken', name, text);
        return items ?? [];
      });
    }

    // Null means that the text fits nowhere, and the caller then warns. An empty array means that
    // the warning has already been given here.
    function itemsOfText(field: CustomTableField, text: string, dayFirst: boolean): unknown[] | null {
      if (field.type === 'user') {
        const { id: person } = matches.matchOf(text, ways);
        return person === undefined ? null : [person];
      }
      const items = itemsIn(site, text, field, dayFirst);
      if (field.type !== 'select') return items;
      if (!items && mayAddOptions) return [addOption(site, id, field.id, text)];
      // Without a list for the field, its options are not limited.
      const open = seenThrough?.options[field.id];
      if (!items || !open || open.includes(String(items[0]))) return items;
      warnings.add('option_not_editable', field.name, text);
      return [];
    }
  }
  // Needed for a file without a readable row: the loop then never runs, and the warnings about
  // wrong lines would be lost.
  tableImports.patch(id, { warnings: warnings.all() });
}

function addOption(site: Site, importId: string, fieldId: number, name: string): string {
  const { tableId, counts } = site.tables.tableImports.get(importId)!;
  const field = site.tables.customTables.get(tableId)!.fields.find((each) => each.id === fieldId)!;
  const options = field.options ?? [];
  const id = randomUUID();
  const color = CUSTOM_TABLE_OPTION_COLORS[options.length % CUSTOM_TABLE_OPTION_COLORS.length]!.name;
  patchField(site, tableId, fieldId, {
    options: [...options, { id, name }],
    option_colors: { ...field.option_colors, [id]: color },
  });
  site.tables.tableImports.patch(importId, { counts: { ...counts, options: counts.options + 1 } });
  markChanged(site, tableId, 'fields');
  return id;
}

/** Counts equal warnings instead of listing each: a file can hold thousands of texts that fit nowhere. */
function createWarnings() {
  const byKey = new Map<string, ImportWarning>();
  return {
    add(kind: string, field: string | null, text: string | null): void {
      const detail = text && text.length > MOST_DETAIL ? `${text.slice(0, MOST_DETAIL)}…` : text;
      const named = [kind, field, detail].join('\n');
      // Once 100 entries are held, a new text is counted in one collective entry per kind and
      // field, so the list can still grow past 100.
      const key = byKey.has(named) || byKey.size < MOST_WARNINGS ? named : `${kind}\n${field}`;
      const held = byKey.get(key) ?? { kind, field, detail: key === named ? detail : '其他', count: 0 };
      byKey.set(key, { ...held, count: held.count + 1 });
    },
    all: () => [...byKey.values()],
  };
}
