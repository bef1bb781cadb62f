/*
 * Answers the requests for exporting a table to CSV and importing rows from it. Each handler
 * starts with `opened`, which finds the table and what the person may see of it. An import takes
 * two requests: `check` reads the file, stores it with a `checked` record and reports what will
 * not fit, and `start` queues that record and hands it to `runImport`. Files are not cleared on a
 * timer here: old exports go at the next export, and checks that were never started go at a later
 * check.
 */
import { transferEndpoints, type ImportFacts } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import type { ViewKeys } from '@velmora/core/table-view/view-ref';
import { randomUUID } from 'node:crypto';
import { found, refusal } from '../../../kit/refusal';
import { serve, type ReplyOf } from '../../../kit/serve';
import type { Site } from '../../../kit/site';
import { markdownOf } from '../../../shared/live-body/markdown-body';
import type { StoredTable } from '../../custom-table/stored-table';
import { reachesTable } from '../../custom-table/table-answer';
import { tableRights } from '../../custom-table/table-rights';
import { rowBody } from '../row-body';
import { createRowReader, type RowReader } from '../row-reader';
import { sortRows } from '../rows-list/sort-rows';
import { rowsOfTable, stateOf } from '../stored-row';
import { cellOf, itemsIn, textsOf } from './cell-values';
import { csvFile, MOST_IMPORT_KB, readCsvFile } from './csv-file';
import { columnsSeen, fieldOf, matchColumns } from './matched-columns';
import { createPeopleMatches } from './people-matches';
import { runImport, viewOfImport } from './run-import';

declare module '../../../kit/feature' {
  interface SiteRows {
    /** The files of exports, which are deleted after a while. */
    tableExports: { id: string; madeAt: number };
  }
}

/**
 * One hour, for export files as well as for checked imports that nobody started.
 */
const FILE_KEPT_MS = 3_600_000;
const MOST_RUNS = 20;
/** How many different texts of a column are checked before the import. */
const MOST_TEXTS = 2000;

export const transferRoutes = [
  serve(transferEndpoints.info, ({ person, params, query }, site) => {
    const { reader, table } = opened(site, person.id, params.id, query);
    return { count: rowsToExport(reader, table).length, import_max_kb: MOST_IMPORT_KB };
  }),

  serve(transferEndpoints.export, ({ person, params, body }, site) => {
    const { reader, table, rights } = opened(site, person.id, params.id, body);
    const columns = columnsSeen(table, rights);
    const rows = rowsToExport(reader, table).map((row) =>
      columns.map(({ column }) => {
        if (column === 'title') return row.title;
        if (column === 'content') return markdownOf(rowBody.copy(site, row.id).content);
        return cellOf(reader, row, column, body.people);
      }),
    );
    const text = csvFile(
      columns.map(({ name }) => name),
      rows,
    );

    const { tableExports } = site.tables;
    for (const { id, madeAt } of tableExports.all()) {
      if (madeAt > site.now() - FILE_KEPT_MS) continue;
      site.files.remove(id);
      tableExports.remove(id);
    }
    // The id of the file is also the id of its record, which is how the loop above finds the file
    // to remove.
    const { id } = site.files.put(text, { name: `${table.name}.csv`, type: 'text/csv; charset=utf-8' });
    tableExports.put({ id, madeAt: site.now() });
    return { url: site.files.urlOf(id) };
  }),

  serve(
    transferEndpoints.check,
    async ({ person, params, form }, site): Promise<ReplyOf<typeof transferEndpoints.check>> => {
      const { table, rights, view } = opened(site, person.id, params.id, form);
      // Comes before the file is read, so that somebody without this right learns that, and not
      // what is wrong with the file.
      tableRights.require(site, person.id, table.id, 'create_rows');
      const bytes = new Uint8Array(await form.file.arrayBuffer());
      const { columns, rows } = readCsvFile(bytes);
      const matched = matchColumns(columns, table, rights);
      const named = (use: string) => matched.filter((column) => column.use === use).map(({ name }) => name);

      const facts: Omit<ImportFacts, 'import_id'> = {
        known_fields: named('taken'),
        row_count: rows.length,
        unknown_fields: named('unknown').filter((name) => name !== ''),
        skipped_fields: matched
          .filter(({ use }) => use === 'skipped')
          .map(({ name, token }) => ({ name, type: fieldOf(table, token)!.type })),
        not_editable_fields: named('not_editable'),
        not_editable_options: {},
        unknown_options: {},
        people: {},
      };
      const matches = createPeopleMatches(site, table.id);
      for (const { at, token, use } of matched) {
        const field = fieldOf(table, token);
        // Other types are not checked text by text, so a price like `很貴` first shows up as a
        // warning of the import itself.
        if (use !== 'taken' || !field || !['select', 'user'].includes(field.type)) continue;
        // Texts beyond the first 2000 different ones are missing from the report, but the import
        // still handles them.
        const texts = [...new Set(rows.flatMap((cells) => textsOf(cells[at]!, field)))].slice(0, MOST_TEXTS);
        if (field.type === 'user') {
          // The person has not chosen yet how to match people, so both ways are tried.
          for (const text of texts) facts.people[text] = matches.matchOf(text, ['email', 'name']).match;
          continue;
        }
        // Undefined if the options of this field are not limited. `unknown` holds texts without an
        // option, and `closed` those whose option exists but lies outside the list, so no text is
        // in both.
        const open = rights?.options[field.id];
        const unknown = texts.filter((text) => !itemsIn(site, text, field));
        const closed = texts.filter((text) => {
          const items = itemsIn(site, text, field);
          return items && open && !open.includes(String(items[0]));
        });
        if (unknown.length > 0) facts.unknown_options[field.name] = unknown;
        if (closed.length > 0) facts.not_editable_options[field.name] = closed;
      }

      const { tableImports } = site.tables;
      // Only old files are deleted, because the import of the last one may be about to start.
      const checkedBefore = new Date(site.now() - FILE_KEPT_MS).toISOString();
      for (const { id, fileId, startedAt } of tableImports.where({ status: 'checked' })) {
        if (startedAt > checkedBefore) continue;
        site.files.remove(fileId);
        tableImports.remove(id);
      }
      // The view is kept in the record, because `start` and the import work out the rights through
      // it and not through a later request.
      const { id } = tableImports.put({
        id: randomUUID(),
        tableId: table.id,
        personId: person.id,
        view: view && { kind: view.kind, id: view.id },
        status: 'checked',
        fileId: site.files.put(bytes, { name: 'import.csv', type: 'text/csv' }).id,
        settings: null,
        startedAt: site.time(),
        counts: { rows: 0, options: 0 },
        warnings: [],
        failure: null,
      });
      return { ...facts, import_id: id };
    },
  ),

  serve(transferEndpoints.start, ({ person, params, body }, site) => {
    const { import_id: id, ...settings } = body;
    const { table, reader } = opened(site, person.id, params.id, {});
    // Somebody else's import, or one for another table, is treated as if it did not exist.
    const checked = found(
      site.tables.tableImports.find({ id, personId: person.id, tableId: table.id }),
      '這個檔案要重新檢查，請再選一次。',
    );
    // A start that is sent twice gets the same answer, but the file is imported once.
    if (checked.status !== 'checked') return undefined;
    tableRights.require(site, person.id, table.id, 'create_rows');
    // The table may have changed since the check, so the columns are matched again.
    const { columns } = readCsvFile(site.files.bytes(checked.fileId) ?? new Uint8Array());
    const rights = reader.rightsFor({ tableId: table.id }, viewOfImport(reader, checked));
    if (!matchColumns(columns, table, rights).some(({ use }) => use === 'taken'))
      return refusal(422, '這個檔案的欄位名稱和這個資料表對不起來，沒有東西可以匯入。');
    // Must come before `site.run`: `addRows` needs the settings, and the new status stops a second
    // start. `startedAt` turns from the time of the check into that of the start.
    site.tables.tableImports.patch(id, { status: 'queued', settings, startedAt: site.time() });
    site.run(() => runImport(site, id));
    return undefined;
  }),

  serve(transferEndpoints.runs, ({ person, params }, site) => {
    const { table } = opened(site, person.id, params.id, {});
    // Holds the newest 20 imports of the table by whoever started them, not just those of the
    // person who asks.
    return {
      data: site.tables.tableImports
        .where({ tableId: table.id })
        .filter(({ status }) => status !== 'checked')
        .sort((one, other) => (one.startedAt < other.startedAt ? 1 : -1))
        .slice(0, MOST_RUNS)
        .map(({ status, personId, startedAt, counts, failure, warnings }) => ({
          status,
          user: { name: site.tables.people.get(personId)?.name ?? '' },
          created_at: startedAt,
          counts,
          failure_reason: failure,
          warnings,
        })),
    };
  }),
];

/** The table as the person sees it, through the view that the request names if there is one. */
function opened(site: Site, personId: string, tableId: string, keys: ViewKeys) {
  // A table out of reach and one that does not exist go through the same refusal, so the answer
  // does not tell them apart.
  const table = found(reachesTable(site, personId, tableId) && site.tables.customTables.get(tableId));
  const reader = createRowReader(site, personId);
  const view = reader.viewNamed(keys);
  return { table, reader, view, rights: reader.rightsFor({ tableId }, view) };
}

const rowsToExport = (reader: RowReader, table: StoredTable) =>
  sortRows(
    reader.site,
    rowsOfTable(reader.site.tables, table.id).filter((row) => stateOf(row) === 'rows' && reader.sees(row)),
    [],
    [],
    false,
  );
