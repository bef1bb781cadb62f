/*
 * Creates the stores of a dialog that edits one table, and joins them as parts of one save. Until
 * the table has been read, the name and the fields cannot be edited and count as unchanged. A save
 * merges the pieces of the changed parts into one body, lets the steps hold it back with a
 * question, sends it and then waits for `afterSave`. Changed fields are laid over a newly read
 * table when they are sent, not over the one from opening.
 */
import { addsFields, fieldListPiece } from '@velmora/core/custom-table/field-editor/field-list';
import { createFieldsOverNewest } from '@velmora/core/custom-table/field-editor/field-list-over-newest';
import { tableSaveErrorLine } from '@velmora/core/custom-table/table-edit/table-edit-save';
import type { TableEditStart } from '@velmora/core/custom-table/table-edit/table-edit-start';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { TableSaveBody } from '@velmora/core/custom-table/table/table-endpoints';
import {
  changedPermissionFields,
  formPermissionChanged,
  maySaveDraft,
} from '@velmora/core/permission/permission-draft';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createHeldMove, type HeldMove } from '../../permission/held-move';
import {
  createPermissionDraftStore,
  type PermissionDraftStore,
} from '../../permission/permission-draft-store';
import { createViewDeletionStep, type ViewDeletionStep } from '../../permission/view-deletion-step';
import type { BoxPart } from '../../table-view/settings-box/box-part';
import { createBoxSave, type BoxSave } from '../../table-view/settings-box/box-save';
import { createFieldListStore, type FieldListStore } from '../field-editor/field-list-store';
import { createFieldListPart, type FieldListPart } from './field-list-part';
import { createTableNameStore, type TableNameStore } from './table-name-store';

export interface TableReadState {
  /** Null until the table was read. */
  table: CustomTable | null;
  /**
   * With a null `table`, this tells a failed read from a first read that has not ended yet.
   */
  failed: boolean;
}

export interface TableEditBoxSource {
  start: TableEditStart;
  /** Called after a save. 儲存 is disabled until this has ended, successfully or not. */
  afterSave(): Promise<unknown>;
  close(): void;
  /** Shows a message that stays after the dialog has closed. */
  tell?(words: string): void;
  /** Whether the dialog is still open. */
  isShown(): boolean;
}

export interface TableEditBox {
  read: StoreApi<TableReadState>;
  name: TableNameStore;
  fields: FieldListStore;
  permission: PermissionDraftStore;
  parts: readonly BoxPart[];
  save: BoxSave;
  fieldsPart: FieldListPart<TableSaveBody>;
  move: HeldMove<TableSaveBody>;
  deletion: ViewDeletionStep<TableSaveBody>;
  /** Reads the table, and its permissions if the person may see them. */
  open(): Promise<void>;
  readTable(): Promise<void>;
}

/** The state of an open 編輯資料表 dialog. Saving asks the questions of all tabs, and sends only what was changed. */
export function createTableEditBox({
  start,
  afterSave,
  close,
  tell,
  isShown,
}: TableEditBoxSource): TableEditBox {
  const { name: savedName, permissions, ports } = start;
  const read = createStore<TableReadState>(() => ({ table: null, failed: false }));
  const name = createTableNameStore(savedName);
  const fields = createFieldListStore();
  const permission = createPermissionDraftStore(ports);
  const move = createHeldMove<TableSaveBody>();
  const deletion = createViewDeletionStep<TableSaveBody>(isShown);
  const fieldsOverNewest = createFieldsOverNewest(tell);

  const fieldsPart = createFieldListPart<TableSaveBody>({
    fields,
    live: read,
    // Evaluated at each call, because the table arrives later. Until then the answer is no.
    mayEdit: () => read.getState().table?.can_edit_fields ?? false,
  });
  // When `start` has no permissions, their part is left out, so it can neither add to the body nor
  // count as a change.
  const parts = [
    tableNamePart(name, savedName, read),
    fieldsPart,
    ...(permissions === null ? [] : [tablePermissionPart(permission)]),
  ];
  // If only the name was changed to '書', the body is { name: '書' }. With no changes it is empty.
  const assemble = (): TableSaveBody =>
    Object.assign({}, ...parts.map((part) => (part.dirty() ? part.piece() : {}))) as TableSaveBody;

  const save = createBoxSave<TableSaveBody, void>({
    parts,
    steps: [
      fieldsPart.step,
      {
        // Wrapped so that the draft is read at the time of the question, not when the dialog is
        // created.
        asks: (body) => move.asks(body, permission.getState()),
        confirm: move.confirm,
        cancel: move.cancel,
      },
    ],
    refusal: deletion,
    assemble,
    async send(body) {
      // With nothing to send, `afterSave` is skipped as well.
      if (Object.keys(body).length === 0) return;
      // Taken once, so that `withFields` and `look` work with the same list even if the store
      // changes during the requests.
      const list = fields.getState();
      // Passed as a function, so the table is read when the body is needed. The field piece is
      // spread last and thus replaces the one that `assemble` collected.
      const withFields = async () => ({
        ...body,
        ...fieldListPiece(fieldsOverNewest.over(list, await ports.readTable())),
      });
      // Tells from a new read whether the list is already saved. It is handed over only if the
      // list adds fields.
      const look = async () => fieldsOverNewest.isSaved(list, await ports.readTable());
      await fieldsOverNewest.outcomeOf(
        body.fields ? ports.save(withFields, addsFields(list) ? look : undefined) : ports.save(body),
      );
      // The save has already succeeded here, so a failure of `afterSave` must not appear as a
      // failed save.
      await afterSave().catch(() => {});
    },
    errorLine: (error) => tableSaveErrorLine(error, true),
    onSaved: close,
  });

  const readTable = async () => {
    const table = await ports.readTable().catch(() => null);
    // The list is loaded before `read` changes, because a table in `read` can make the fields
    // editable. The other way round, listeners could meet an editable list that is not loaded.
    if (table) fields.getState().load(table);
    // A failed repeat also sets the table to null, which locks the name and the fields again.
    read.setState({ table, failed: table === null });
  };

  return {
    read,
    name,
    fields,
    permission,
    parts,
    save,
    fieldsPart,
    move,
    deletion,
    open() {
      // Not awaited, so the returned promise covers only the reading of the table.
      if (permissions !== null) void permission.getState().load();
      return readTable();
    },
    readTable,
  };
}

function tableNamePart(store: TableNameStore, savedName: string, read: StoreApi<TableReadState>): BoxPart {
  const mayEdit = () => read.getState().table?.can_edit_table ?? false;
  const typed = () => store.getState().name;
  return {
    stores: [store, read],
    piece: () => ({ name: typed() }),
    // Compared exactly as typed: with the saved name '書', the text '書' followed by a space is a
    // change.
    dirty: () => mayEdit() && typed() !== savedName,
    blocker: () => null,
    // A name of spaces only counts as empty.
    incomplete: () => mayEdit() && typed().trim() === '',
    editable: mayEdit,
  };
}

/**
 * Unlike in the other two parts, nothing here depends on `read`. Both `dirty` and `editable` come
 * from the draft alone.
 */
const tablePermissionPart = (draft: PermissionDraftStore): BoxPart => ({
  stores: [draft],
  piece: () => changedPermissionFields(draft.getState()),
  dirty: () => formPermissionChanged(draft.getState()),
  blocker: () => null,
  editable: () => maySaveDraft(draft.getState()),
});
