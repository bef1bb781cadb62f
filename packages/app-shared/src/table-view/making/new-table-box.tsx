/*
 * Draws the dialog in which a new table gets its name, place and fields, and sends it off together
 * with a view. One hook builds the parts, the save store and the close function from the props.
 * The name, place and field sections each work on their own part, while the footer looks at all
 * parts to decide whether saving is possible. While a save runs, the dialog is told to stay open,
 * since its result still has to reach the page.
 */
import { SAVE_LABEL, SAVING_LABEL } from '@velmora/core/settings/settings-words';
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import { NEW_TABLE_BOX_WORDS } from '@velmora/core/table-view/making/making-words';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { useValueFromStores } from '@velmora/hooks/shared/use-value-from-stores';
import type { NewTableParts, NewTablePartsSource } from '@velmora/hooks/table-view/making/new-table-parts';
import {
  useNewTableBoxOpening,
  type NewTableBoxCallbacks,
  type NewTableBoxOpening,
} from '@velmora/hooks/table-view/making/use-new-table-box-opening';
import { boxDirty } from '@velmora/hooks/table-view/settings-box/box-part';
import { useBoxSave } from '@velmora/hooks/table-view/settings-box/box-save';
import { useLateBoxRefusal } from '@velmora/hooks/table-view/settings-box/use-late-box-refusal';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { useId, useState } from 'react';
import { useStore } from 'zustand';
import { FieldEditor } from '../../custom-table/fields/field-editor';
import { ThisTableContext } from '../../custom-table/fields/settings/this-table-context';
import { useRefusalToast } from '../../toast/use-refusal-toast';
import { TablePlaceField } from './table-place-field';

/**
 * `Kind` ties the callbacks to one kind of view. All props except `projects` go to the opening
 * hook unchanged; `projects` only fills the place select.
 */
export interface NewTableBoxProps<Kind extends TableViewKind>
  extends NewTablePartsSource, NewTableBoxCallbacks<Kind> {
  projects: readonly PlaceProject[];
}

/** The dialog 新增資料表. 儲存 creates a table together with one view of the page's kind. */
export function NewTableBox<Kind extends TableViewKind>({ projects, ...props }: NewTableBoxProps<Kind>) {
  // The whole result is kept as one object because the footer takes it by spread; the dialog
  // itself needs only some of it.
  const opening = useNewTableBoxOpening(props);
  const { parts, close } = opening;
  // The selector returns only the flag, so this subscription does not render the dialog for other
  // changes of the save store.
  const saving = useStore(opening.save, (state) => state.saving);
  // The name is read here without a subscription, so typing does not render the dialog. A change
  // of `saving` does render it, so the name is read anew when a request starts and when it ends.
  useLateBoxRefusal(opening.save, parts.name.getState().name, useRefusalToast());
  return (
    <ModalShell
      title={NEW_TABLE_BOX_WORDS.title}
      windowScroll
      widthClass="max-w-3xl"
      bodyClass="flex flex-col gap-5 p-5"
      unsaved={() => boxDirty(parts.parts)}
      onClose={close}
      saving={saving}
      staysOpen={saving}
      footer={<Foot {...opening} />}
    >
      <NameField store={parts.name} />
      <PlaceField store={parts.place} projects={projects} />
      <hr className="border-line" />
      <Fields parts={parts} />
    </ModalShell>
  );
}

// These components read their own stores, so that typing the name does not render the fields again.

function NameField({ store }: { store: NewTableParts['name'] }) {
  const id = useId();
  // The input is controlled: typed text goes to the store by `setName` and comes back as `name`.
  // Reading the store without a selector is fine here, because the field has to render at each
  // change anyway.
  const { name, setName } = useStore(store);
  return (
    <Label label={NEW_TABLE_BOX_WORDS.name} htmlFor={id} required className="max-w-sm">
      <TextInput
        id={id}
        data-test="new-table-name"
        value={name}
        placeholder={NEW_TABLE_BOX_WORDS.nameHint}
        required
        onChange={(typed) => setName(String(typed))}
      />
    </Label>
  );
}

/**
 * `projects` has the same type for each kind of view, so `never` stands in for `Kind` and this
 * component needs no type parameter.
 */
function PlaceField({
  store,
  projects,
}: Pick<NewTableBoxProps<never>, 'projects'> & { store: NewTableParts['place'] }) {
  const { place, setPlace } = useStore(store);
  return (
    <TablePlaceField
      label={NEW_TABLE_BOX_WORDS.place}
      projects={projects}
      place={place}
      test="new-table-place"
      onPick={setPlace}
    >
      <StatusText size="xs" data-test="new-table-place-note">
        {NEW_TABLE_BOX_WORDS.placeLine}
      </StatusText>
    </TablePlaceField>
  );
}

function Fields({ parts }: { parts: NewTableParts }) {
  // The table does not exist yet, so its id is null, and its name can only come from the draft.
  // `readName` looks it up when called, so it gives the latest typed name without a render. The
  // state keeps one object for the life of the component; a new one at each render would make all
  // readers of the context render again.
  const [thisTable] = useState(() => ({ id: null, readName: () => parts.name.getState().name }));
  // Kept in state so that the hook below gets the same array at each render, which a literal in
  // the call would not give.
  const [stores] = useState(() => [parts.fields]);
  // The text that says which field is still missing, or nothing if the fields suffice. For a
  // calendar whose only date field was removed it could be 還需要一個日期欄位。, and the line disappears
  // once such a field is there again.
  const requirement = useValueFromStores(stores, parts.requirementOf);
  return (
    <>
      <FormPaneTitle>{NEW_TABLE_BOX_WORDS.fields}</FormPaneTitle>
      <ThisTableContext value={thisTable}>
        <FieldEditor store={parts.fields} />
      </ThisTableContext>
      {requirement && <StatusText data-test="new-table-requires">{requirement}</StatusText>}
    </>
  );
}

/**
 * Both buttons are disabled while a save runs, so a request can be neither repeated nor abandoned
 * from here. The save button also needs `canSave`, which is worked out from the parts. The error
 * takes the free space at the left, which pushes the buttons to the right.
 */
function Foot({ parts, save, close }: NewTableBoxOpening) {
  const { canSave, saving, shownError } = useBoxSave(save, parts.parts);
  return (
    <>
      {shownError && (
        <StatusText tone="error" size="xs" role="alert" data-test="table-save-error" className="mr-auto">
          {shownError}
        </StatusText>
      )}
      <Button variant="quiet" disabled={saving} onClick={close}>
        取消
      </Button>
      <Button data-test="save-table" disabled={!canSave || saving} onClick={save.getState().request}>
        {saving ? SAVING_LABEL : SAVE_LABEL}
      </Button>
    </>
  );
}
