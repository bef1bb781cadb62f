import { fieldIdOf, fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { seesEntry, type FieldAccessMap } from '@velmora/core/custom-table/table/field-access';
import type { ViewKeys } from '@velmora/core/table-view/view-ref';
import { found, refusal } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import type { Asker } from '../../shared/permission/grantees';
import { NOT_ALLOWED } from '../../shared/permission/rights';
import { enabledFieldsOf, type StoredTable } from '../custom-table/stored-table';
import { tableRights } from '../custom-table/table-rights';
import type { StoredView } from '../table-view/stored-view';
import { VIEW_RIGHTS } from '../table-view/view-rights';
import { viewWordsOf, type ViewWords } from '../table-view/view-words';
import { createFormulas } from './formula/formula-values';
import { rowRights, type RowWord } from './row-rights';
import type { StoredRow } from './stored-row';

/**
 * What a person or a workflow may do with rows. Make one for each request, since it reads each Grant List only once.
 */
export type RowReader = ReturnType<typeof createRowReader>;

/** A reader given as text is a person's id. */
export function createRowReader(site: Site, reader: string | Asker) {
  const { tables } = site;
  /** No person has an empty id, so a workflow owns no row. */
  const personId = typeof reader === 'string' ? reader : '';
  const cached = <Value>(work: (id: string) => Value) => {
    const known = new Map<string, Value>();
    return (id: string): Value => {
      if (!known.has(id)) known.set(id, work(id));
      return known.get(id)!;
    };
  };

  const tableWord = (word: RowWord) =>
    cached((tableId) => tableRights.may(site, reader, tableId, `${word}_rows`));
  const tableWords = { view: tableWord('view'), edit: tableWord('edit'), delete: tableWord('delete') };

  const mayOpen = cached((viewId) => {
    const view = tables.tableViews.get(viewId);
    return !!view && VIEW_RIGHTS[view.kind].may(site, reader, viewId, 'view');
  });
  const openViews = cached((tableId) =>
    tables.tableViews.all().filter((view) => view.tableId === tableId && mayOpen(view.id)),
  );
  const wordsIn = cached((viewId) => viewWordsOf(site, personId, tables.tableViews.get(viewId)!));

  const may = (row: StoredRow, word: RowWord): boolean =>
    row.ownerId === personId ||
    (row.inherits ? tableWords[word](row.tableId) : rowRights.may(site, reader, row.id, word));

  /** A row that follows its table is also seen by whoever may open a view of the table. */
  const sees = (row: StoredRow): boolean =>
    may(row, 'view') || (row.inherits && openViews(row.tableId).length > 0);

  /** Without a view, the reader has the widest rights on each card that any of their views gives. */
  const wordsOfTable = cached((tableId): ViewWords | null => {
    // Only people can be named in the Grant List of a card, so a workflow is not limited by it.
    if (typeof reader !== 'string') return null;
    const every = openViews(tableId).map(({ id }) => wordsIn(id));
    if (every.length === 0 || tables.customTables.get(tableId)!.ownerId === personId) return null;
    const fields: FieldAccessMap = {};
    for (const words of every) {
      for (const [token, word] of Object.entries(words.fields))
        if (fields[token] !== 'edit') fields[token] = word;
    }
    return { fields, options: every[0]!.options };
  });
  /** A view over another table says nothing about the row. */
  const wordsFor = (row: Pick<StoredRow, 'tableId'>, view: StoredView | null): ViewWords | null =>
    view?.tableId === row.tableId ? wordsIn(view.id) : wordsOfTable(row.tableId);

  /** Whether the reader sees a card of the row in any of their views. */
  const seesCard = (row: StoredRow, token: string): boolean => {
    const field = tables.customTables.get(row.tableId)!.fields.find(({ id }) => id === fieldIdOf(token));
    return !field?.is_hidden && seesEntry(wordsFor(row, null)?.fields, token);
  };

  return {
    personId,
    may,
    sees,
    seesCard,
    formulas: createFormulas(site, { sees, seesCard }),
    mayOpen,
    openViews,
    wordsIn,
    wordsFor,
    mayDeleteForever: (row: StoredRow): boolean =>
      [row.ownerId, tables.customTables.get(row.tableId)?.ownerId].includes(personId),

    /** The view that a request names, or none. Throws a 404 for one that the reader may not open. */
    viewNamed: ({ view_kind: kind, view_id: id }: ViewKeys): StoredView | null =>
      id === undefined ? null : found(mayOpen(id) && tables.tableViews.find({ id, kind })),

    /** The row, for a person who may do this with it. A row in the trash is only found with `inTrash`. */
    require(id: string, word: RowWord, inTrash = false): StoredRow {
      const row = tables.customRows.get(id);
      const table = row && tables.customTables.get(row.tableId);
      const isPutAway = !!table?.projectId && !!tables.projects.get(table.projectId)?.deletedAt;
      const isThere = table && !!row.trashedAt === inTrash && !isPutAway;
      const seen = found(isThere && sees(row) && row, '找不到這筆資料。');
      if (word !== 'view' && !may(seen, word)) throw refusal(403, NOT_ALLOWED);
      return seen;
    },
  };
}

/** The fields of a table that somebody with these words sees. */
export const fieldsSeen = (table: StoredTable, words: ViewWords | null): CustomTableField[] =>
  enabledFieldsOf(table).filter(({ id }) => seesEntry(words?.fields, fieldTokenOf(id)));
