import { fieldIdOf, fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { seesEntry, type FieldAccessMap } from '@velmora/core/custom-table/table/field-access';
import type { ViewKeys } from '@velmora/core/table-view/view-ref';
import { found, refusal } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import type { Asker } from '../../shared/permission/grantees';
import { NOT_ALLOWED } from '../../shared/permission/rights';
import { isProjectDeleted } from '../../shared/projects';
import { enabledFieldsOf, type StoredTable } from '../custom-table/stored-table';
import { tableRights } from '../custom-table/table-rights';
import type { StoredView } from '../table-view/stored-view';
import { VIEW_RIGHTS } from '../table-view/view-rights';
import { cardRightsOf, type CardRights } from '../table-view/card-rights';
import { createFormulas } from './formula/formula-values';
import { rowRights, type RowRight } from './row-rights';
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

  const rightByTable = (right: RowRight) =>
    cached((tableId) => tableRights.may(site, reader, tableId, `${right}_rows`));
  const byTable = { view: rightByTable('view'), edit: rightByTable('edit'), delete: rightByTable('delete') };

  const mayOpen = cached((viewId) => {
    const view = tables.tableViews.get(viewId);
    return !!view && VIEW_RIGHTS[view.kind].may(site, reader, viewId, 'view');
  });
  const openViews = cached((tableId) =>
    tables.tableViews.all().filter((view) => view.tableId === tableId && mayOpen(view.id)),
  );
  const rightsIn = cached((viewId) => cardRightsOf(site, personId, tables.tableViews.get(viewId)!));

  const may = (row: StoredRow, right: RowRight): boolean =>
    row.ownerId === personId ||
    (row.inherits ? byTable[right](row.tableId) : rowRights.may(site, reader, row.id, right));

  /** A row that follows its table can also be seen by everybody who may open a view of the table. */
  const sees = (row: StoredRow): boolean =>
    may(row, 'view') || (row.inherits && openViews(row.tableId).length > 0);

  /** Without a view, the reader has the widest rights on each card that any of their views gives. */
  const rightsOfTable = cached((tableId): CardRights | null => {
    // Only people can be named in the Grant List of a card, so a workflow is not limited by it.
    if (typeof reader !== 'string') return null;
    const every = openViews(tableId).map(({ id }) => rightsIn(id));
    if (every.length === 0 || tables.customTables.get(tableId)!.ownerId === personId) return null;
    const fields: FieldAccessMap = {};
    for (const rights of every) {
      for (const [token, right] of Object.entries(rights.fields))
        if (fields[token] !== 'edit') fields[token] = right;
    }
    return { fields, options: every[0]!.options };
  });
  /**
   * Returns the rights on the cards of the row: those of the view, or without a view of the row's table, those of all
   * views.
   */
  const rightsFor = (row: Pick<StoredRow, 'tableId'>, view: StoredView | null): CardRights | null =>
    view?.tableId === row.tableId ? rightsIn(view.id) : rightsOfTable(row.tableId);

  /** Whether the reader sees a card of the row in any of their views. */
  const seesCard = (row: StoredRow, token: string): boolean => {
    const field = tables.customTables.get(row.tableId)!.fields.find(({ id }) => id === fieldIdOf(token));
    return !field?.is_hidden && seesEntry(rightsFor(row, null)?.fields, token);
  };

  return {
    site,
    personId,
    may,
    sees,
    seesCard,
    formulas: createFormulas(site, { sees, seesCard }),
    mayOpen,
    openViews,
    rightsIn,
    rightsFor,
    mayDeleteForever: (row: StoredRow): boolean =>
      [row.ownerId, tables.customTables.get(row.tableId)?.ownerId].includes(personId),

    /** Returns the view that a request names, or null. Throws a 404 for a view that the reader may not open. */
    viewNamed: ({ view_kind: kind, view_id: id }: ViewKeys): StoredView | null =>
      id === undefined ? null : found(mayOpen(id) && tables.tableViews.find({ id, kind })),

    /**
     * Returns the row if the reader has this right on it. Otherwise, throws a refusal. With `inTrash`, only finds rows
     * in the trash.
     */
    require(id: string, right: RowRight, inTrash = false): StoredRow {
      const row = tables.customRows.get(id);
      const table = row && tables.customTables.get(row.tableId);
      const isThere = table && !!row.trashedAt === inTrash && !isProjectDeleted(tables, table.projectId);
      const seen = found(isThere && sees(row) && row, '找不到這筆資料。');
      if (right !== 'view' && !may(seen, right)) throw refusal(403, NOT_ALLOWED);
      return seen;
    },
  };
}

/** The fields of a table that somebody with these rights on its cards sees. */
export const fieldsSeen = (table: StoredTable, rights: CardRights | null): CustomTableField[] =>
  enabledFieldsOf(table).filter(({ id }) => seesEntry(rights?.fields, fieldTokenOf(id)));
