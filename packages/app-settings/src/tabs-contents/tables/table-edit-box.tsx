/*
 * Draws the dialog in which a table's name, fields and permissions are edited and saved together.
 * One box object from useTableEditBox holds a store for each concern, and the tabs and questions
 * subscribe to the parts they need. The table is read after the dialog opens, so the name appears
 * first as text and the fields follow. A save may stop at a question, whose answer goes back to
 * the same save store.
 */
import { FieldEditor } from '@velmora/app-shared/custom-table/fields/field-editor';
import { ThisTableContext } from '@velmora/app-shared/custom-table/fields/settings/this-table-context';
import { SaveButton } from '@velmora/app-shared/question/save-button';
import { ExecutorMoveConfirm } from '@velmora/app-shared/permission/executor-move-confirm';
import { FormPermissionPane } from '@velmora/app-shared/permission/form-permission-pane';
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import { FieldChangeDialog } from '@velmora/app-shared/table-view/view-box/field-change-dialog';
import {
  TABLE_EDIT_FIRST_PANE,
  TABLE_EDIT_TABS_LABEL,
  TABLE_EDIT_TITLE,
  TABLE_NAME_LABEL,
  TABLE_NAME_PLACEHOLDER,
  TABLE_PERMISSION_EMPTY_NOTE,
  TABLE_READ_FAILED,
  tableEditPanesOf,
} from '@velmora/core/custom-table/table-edit/table-edit-words';
import { writeInOnceDrawn } from '@velmora/core/web/first-box';
import type { TableEditBox as TableEditBoxState } from '@velmora/hooks/custom-table/table-edit/table-edit-box';
import {
  useTableEditBox,
  type TableEditBoxProps,
} from '@velmora/hooks/custom-table/table-edit/use-table-edit-box';
import { heldQuestion } from '@velmora/hooks/permission/held-move';
import { useAgainWhenOnline } from '@velmora/hooks/shared/use-again-when-online';
import { useBoxSave } from '@velmora/hooks/table-view/settings-box/box-save';
import { useLateBoxRefusal } from '@velmora/hooks/table-view/settings-box/use-late-box-refusal';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { NO_PASSWORD_MANAGER_PROPS } from '@velmora/ui/form/text-box/no-password-manager';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { TabRail, TabRailPanel } from '@velmora/ui/tabs/tab-rail';
import { useId, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { ViewDeletionQuestion } from '../view-deletion-question';

/** The dialog 編輯資料表. Use the table's address as its key, because its state belongs to one table. */
export function TableEditBox(props: Omit<TableEditBoxProps, 'tell'>) {
  const { onClose } = props;
  const tell = useRefusalToast();
  const box = useTableEditBox({ ...props, tell });
  // The parts are handed over together so that one save button and one unsaved mark cover all the
  // tabs.
  const { dirty, canSave, isEditable, saving, shownError } = useBoxSave(box.save, box.parts);
  // A save can be refused after the dialog was closed, when there is no footer left to show the
  // error. The toast then uses the name from the start of the edit: if 藏書 was being renamed to 舊書,
  // it says 藏書.
  useLateBoxRefusal(box.save, props.start.name, tell);
  const readFailed = useStore(box.read, ({ failed }) => failed);
  // Only a failed read is repeated when the connection returns. With undefined there is nothing to
  // repeat, so a table that was read is not read again over the person's edits.
  useAgainWhenOnline(readFailed ? () => void box.readTable() : undefined);
  const [pane, setPane] = useState(TABLE_EDIT_FIRST_PANE);
  // The tabs follow from the same value that decides below whether the permission panel is drawn.
  // With null that panel is missing, so a tab for it would open nothing.
  const panes = tableEditPanesOf(props.start.permissions);

  // The panels are force-mounted, so what they hold themselves survives a change of tab. In the
  // footer, an error of the save takes precedence over a failed read, and the save button is
  // missing until the table is known to be editable.
  return (
    <ModalShell
      title={TABLE_EDIT_TITLE}
      unsaved={dirty}
      onClose={onClose}
      saving={saving}
      widthClass="max-w-4xl"
      // The dialog always has its maximum height, so that the tabs stay under the pointer when the content changes.
      bodyClass="h-[85vh] px-4 pt-1 pb-4"
      footer={
        <>
          {(shownError || readFailed) && (
            <StatusText tone="error" size="xs" role="alert" className="mr-auto">
              {shownError || TABLE_READ_FAILED}
            </StatusText>
          )}
          <Button variant="quiet" onClick={onClose}>
            取消
          </Button>
          {isEditable && (
            <SaveButton saving={saving} disabled={!canSave} onClick={box.save.getState().request} />
          )}
        </>
      }
    >
      <TabRail
        label={TABLE_EDIT_TABS_LABEL}
        testPrefix="table-edit"
        tabs={panes}
        value={pane}
        onValueChange={setPane}
      >
        <div className="pt-4">
          <TabRailPanel value="basic" forceMount>
            <TableEditBasicTab box={box} />
          </TabRailPanel>
          <TabRailPanel value="fields" forceMount>
            <TableEditFieldsTab box={box} />
          </TabRailPanel>
          {props.start.permissions !== null && (
            <TabRailPanel value="permission" forceMount>
              <FormPermissionPane
                draft={box.permission}
                titled={false}
                emptyNote={TABLE_PERMISSION_EMPTY_NOTE}
              />
            </TabRailPanel>
          )}
        </div>
      </TabRail>
      <Questions box={box} />
    </ModalShell>
  );
}

/** The questions before a save. They are above the dialog. */
function Questions({ box }: { box: TableEditBoxState }) {
  // These are taken without a subscription, so a change in the save store alone does not redraw
  // the questions.
  const { confirm, cancel } = box.save.getState();
  // Each question has its own store and is drawn only while that store holds something to ask.
  const move = useStore(box.move.store, heldQuestion);
  const stranded = useStore(box.deletion.store, (state) => state.stranded);
  // All three questions share one confirm and one cancel. The save decides which question comes
  // next and what a yes leads to, so the order of these elements does not set the order of the
  // questions.
  return (
    <>
      <FieldChangeDialog losses={box.fieldsPart.losses} answer={{ confirm, cancel }} />
      {move && <ExecutorMoveConfirm question={move} onConfirm={confirm} onCancel={cancel} />}
      {stranded && <ViewDeletionQuestion views={stranded} onConfirm={confirm} onCancel={cancel} />}
    </>
  );
}

/** The 基本設定 tab with the name, which is read-only until it is known that the person may change it. */
export function TableEditBasicTab({ box }: { box: Pick<TableEditBoxState, 'read' | 'name'> }) {
  const id = useId();
  // A table that is not read yet counts as not editable, the same as one whose answer denies the
  // right.
  const isEditable = useStore(box.read, ({ table }) => table?.can_edit_table ?? false);
  const { name, setName } = useStore(box.name);
  // The name is already known from the list when the dialog opens, so it can be shown while the
  // read is still running.
  if (!isEditable)
    return (
      <Label label={TABLE_NAME_LABEL}>
        <p className="wrap-anywhere">{name}</p>
      </Label>
    );
  // This branch is first reached when the read succeeds, so the input mounts then and its ref can
  // put the cursor in. Someone who types 與雜誌 straight away gets 書籍與雜誌.
  return (
    <Label label={TABLE_NAME_LABEL} htmlFor={id}>
      <TextInput
        {...NO_PASSWORD_MANAGER_PROPS}
        id={id}
        ref={writeInOnceDrawn}
        value={name}
        placeholder={TABLE_NAME_PLACEHOLDER}
        onChange={(typed) => setName(String(typed))}
      />
    </Label>
  );
}

/** The 資料表欄位 tab. It is empty until the table is read. */
export function TableEditFieldsTab({ box }: { box: Pick<TableEditBoxState, 'read' | 'name' | 'fields'> }) {
  const table = useStore(box.read, (state) => state.table);
  // The hooks below must run before the table is there too, so the id is null until then.
  const id = table?.id ?? null;
  // The name is read when it is asked for and is not stored in the context value. The fields thus
  // get the name as typed so far, while typing in it does not make a new value and redraw
  // everything that uses the context.
  const thisTable = useMemo(() => ({ id, readName: () => box.name.getState().name }), [id, box]);
  // The right to edit fields is separate from the right to change the name, so one can be open
  // while the other is locked.
  return (
    table && (
      <ThisTableContext value={thisTable}>
        <FieldEditor store={box.fields} readonly={!table.can_edit_fields} />
      </ThisTableContext>
    )
  );
}
