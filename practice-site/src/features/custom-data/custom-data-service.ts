import { ROW_CHANNEL_EVENTS, rowChannelName } from '@velmora/core/custom-data/row/row-channel';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { SentGrant } from '@velmora/core/permission/permission-answer';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { randomUUID } from 'node:crypto';
import type { Site } from '../../kit/site';
import { doc, linesOf } from '../../shared/live-body/blocks';
import {
  blocksOf,
  PRACTICE_WRITER,
  type BodyWriter,
  type GivenBody,
} from '../../shared/live-body/define-live-body';
import { updateThatAppends } from '../../shared/live-body/yjs-body';
import { addPairedField } from '../custom-table/field-pairs';
import { completeField, type NewField, type StoredTable } from '../custom-table/stored-table';
import { tableRights } from '../custom-table/table-rights';
import { addTable, addView } from '../table-view/make-view';
import type { StoredView } from '../table-view/stored-view';
import { VIEW_RIGHTS } from '../table-view/view-rights';
import { dateChangesBack, markChanged } from './change-marks';
import { exampleValue } from './example-values';
import { readValue } from './field-values';
import { updateFormulas } from './formula/update-formulas';
import { rowBody } from './row-body';
import { rowHistory } from './row-history';
import type { StoredRow } from './stored-row';
import { linkOtherSide, writeItems } from './write-values';

/** What seeds, other features and tests do with tables: `site.services.customData`. None of it checks rights. */
export interface CustomData {
  /** Makes a table of any size, with one view of each kind in `views`. */
  makeTable(table: NewTable): MadeTable;
  /** Adds fields that need existing ones, such as a 彙總. */
  addFields(tableId: string, fields: NewFields): void;
  fieldId(tableId: string, name: string): number;
  makeView(view: NewView): string;
  addRow(tableId: string, row: NewRow): string;
  /** Changes a row as another window does: open dialogs and lists are told. `values` has the fields' names as keys. */
  edit(rowId: string, change: { title?: string; values?: Record<string, unknown> }): void;
  /**
   * Adds blocks at the end of a row's body. Open dialogs show them with the writer's caret, if the log is up to date.
   */
  append(rowId: string, body: GivenBody, writer?: BodyWriter): void;
  /** Replaces the Cached Copy and marks it. The next window that opens the row writes that body into the log. */
  rewrite(rowId: string, body: GivenBody, writer?: BodyWriter): void;
  /**
   * Sets the times of all changes back by an hour. Otherwise, a page that is opened afterwards would take the rows that
   * the test has prepared for new changes, and read them again.
   */
  dateChangesBack(): void;
  /** The text of each block of the body, as the updates in its log define it. */
  lines(rowId: string): string[];
}

export interface NewTable {
  id?: string;
  name: string;
  /** Without this and `projectId`, the table belongs to 林怡君 and is in 私人. */
  ownerId?: string;
  projectId?: string | null;
  grants?: SentGrant[];
  fields?: NewFields;
  /** The rows, or how many example rows to make. */
  rows?: NewRow[] | number;
  views?: TableViewKind[];
}

/** The fields by name. The choices of a 選項 field are also given by name, each with its colour. */
export type NewFields = Record<
  string,
  Omit<NewField, 'name' | 'options'> & { choices?: Record<string, string> }
>;

export interface MadeTable {
  tableId: string;
  /** The ids of the fields by their names. */
  fieldIds: Record<string, number>;
  rowIds: string[];
  viewIds: Partial<Record<TableViewKind, string>>;
}

export type NewView = { kind: TableViewKind; tableId: string; name: string; grants?: SentGrant[] } & Partial<
  Omit<StoredView, 'kind' | 'tableId' | 'name'>
>;

export interface NewRow extends Partial<Omit<StoredRow, 'tableId' | 'values'>> {
  /** The values by the names of the fields. A choice is given by its name as well. */
  values?: Record<string, unknown>;
  /** The body is in the log and in the Cached Copy, as if somebody had typed it. */
  body?: GivenBody;
  /** This body is only in the Cached Copy, as in a row that a workflow made. */
  content?: GivenBody;
}

export function createCustomData(site: Site): CustomData {
  const { tables } = site;

  function itemsByField({ fields }: StoredTable, values: Record<string, unknown>) {
    return new Map(
      Object.entries(values).map(([name, value]): [CustomTableField, unknown[]] => {
        const field = fields.find((each) => each.name === name);
        if (!field) throw new Error(`The table has no field "${name}".`);
        const items = readValue(site, field, field.type === 'select' ? choiceIds(field, value) : value);
        if (typeof items === 'string') throw new Error(`${name}: ${items}`);
        return [field, items];
      }),
    );
  }

  function writeBody(rowId: string, { kind, name }: BodyWriter, write: () => void): void {
    rowHistory.track(site, rowId, kind === 'agent' ? { agentName: name } : { workflowName: name }, write);
    const { tableId } = tables.customRows.patch(rowId, { updatedAt: site.time() })!;
    markChanged(site, tableId, 'rows', 'bodies');
  }

  const service: CustomData = {
    dateChangesBack: () => dateChangesBack(site),

    makeTable({ name, ownerId = 'lin', projectId = null, rows = [], views = [], ...more }) {
      const id = more.id ?? randomUUID();
      const table = addTable(site, { id, name, ownerId, projectId });
      tableRights.lists.set(site, id, more.grants ?? tableRights.lists.starting(site, table));
      service.addFields(id, more.fields ?? {});
      const { fields } = tables.customTables.get(id)!;
      const made = typeof rows === 'number' ? madeUpRows(site, fields, rows) : rows;
      return {
        tableId: id,
        fieldIds: Object.fromEntries(fields.map((field) => [field.name, field.id])),
        rowIds: made.map((row) => service.addRow(id, row)),
        viewIds: Object.fromEntries(
          views.map((kind) => [kind, service.makeView({ kind, tableId: id, name, ownerId })]),
        ),
      };
    },

    addFields(tableId, newFields) {
      for (const [name, { choices = {}, ...field }] of Object.entries(newFields)) {
        const options = Object.keys(choices).map((choice, at) => ({ id: `c${at + 1}`, name: choice }));
        const made = completeField(site, tableId, {
          ...field,
          name,
          ...(field.type === 'select' && {
            options,
            option_colors: Object.fromEntries(options.map((each) => [each.id, choices[each.name]!])),
          }),
        });
        const { fields } = tables.customTables.get(tableId)!;
        tables.customTables.patch(tableId, { fields: [...fields, made] });
        if (made.relation_pair) addPairedField(site, tableId, made);
      }
      updateFormulas(site);
      markChanged(site, tableId, 'fields');
    },

    fieldId: (tableId, name) =>
      tables.customTables.get(tableId)!.fields.find((field) => field.name === name)!.id,

    makeView({ grants, ...view }) {
      const { ownerId } = tables.customTables.get(view.tableId)!;
      const { id, kind } = addView(site, { ownerId, ...view });
      if (grants) VIEW_RIGHTS[kind].lists.set(site, id, grants);
      return id;
    },

    addRow(tableId, { values = {}, body, content = body, ...more }) {
      const table = tables.customTables.get(tableId)!;
      const time = more.createdAt ?? site.time();
      const ownerId = more.ownerId ?? table.ownerId;
      const items = [...itemsByField(table, values)].filter(([, held]) => held.length > 0);
      const links = items.filter(([{ type }]) => type === 'relation');
      const { id } = tables.customRows.put({
        id: randomUUID(),
        tableId,
        ownerId,
        createdBy: ownerId,
        title: '',
        values: Object.fromEntries(items.map(([field, held]) => [field.id, held])),
        inherits: true,
        isPublic: false,
        slug: null,
        pinnedAt: null,
        archivedAt: null,
        trashedAt: null,
        createdAt: time,
        updatedAt: time,
        ...more,
      });
      for (const [field, held] of links) linkOtherSide(site, id, field, [], held);
      if (body) rowBody.append(site, id, updateThatAppends([], blocksOf(body)).payload);
      if (content) rowBody.storeCopy(site, id, doc(...blocksOf(content)));
      return id;
    },

    edit(rowId, { title, values = {} }) {
      const row = tables.customRows.get(rowId)!;
      const changedTables = writeItems(
        site,
        rowId,
        itemsByField(tables.customTables.get(row.tableId)!, values),
      );
      tables.customRows.patch(rowId, { updatedAt: site.time(), ...(title !== undefined && { title }) });
      for (const tableId of changedTables) markChanged(site, tableId, 'rows');
      site.live.broadcast(rowChannelName(rowId), ROW_CHANNEL_EVENTS.touched, {
        parts: [
          ...(title === undefined ? [] : ['title']),
          ...(Object.keys(values).length > 0 ? ['values'] : []),
        ],
      });
    },

    append: (rowId, body, writer = PRACTICE_WRITER) =>
      writeBody(rowId, writer, () => rowBody.write(site, rowId, blocksOf(body), writer)),
    rewrite: (rowId, body, writer = PRACTICE_WRITER) =>
      writeBody(rowId, writer, () => rowBody.storeCopy(site, rowId, doc(...blocksOf(body)), true)),
    lines: (rowId) => linesOf(rowBody.read(site, rowId)),
  };
  return service;
}

const choiceIds = ({ options }: CustomTableField, value: unknown): unknown => {
  const idOf = (name: unknown) => options?.find((each) => each.name === name)?.id ?? name;
  return Array.isArray(value) ? value.map(idOf) : idOf(value);
};

/** Returns rows with example values. The last row is the newest, and was created a minute ago. */
function madeUpRows(site: Site, fields: CustomTableField[], count: number): NewRow[] {
  return Array.from({ length: count }, (_, at) => ({
    title: `第 ${at + 1} 筆`,
    createdAt: site.ago(count - at),
    values: Object.fromEntries(
      fields.flatMap((field): [string, unknown][] => {
        const value = exampleValue(field, at);
        return value === undefined ? [] : [[field.name, value]];
      }),
    ),
  }));
}
