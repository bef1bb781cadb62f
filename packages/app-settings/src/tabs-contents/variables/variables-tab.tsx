/*
 * Lists the Variables and opens the form for a new one or for an edit. The single state `dialog`
 * is null for no form, 'new' for an empty one, or the edit that came from an action in the list,
 * so two forms cannot be open together.
 */
import { ListTable } from '@velmora/app-shared/list-table/list-table';
import { readOf } from '@velmora/core/async/read';
import { variableDialogOf, type VariableEdit } from '@velmora/core/settings/variables/variable-draft';
import { VARIABLE_LIST_ADDRESS } from '@velmora/core/settings/variables/variable-requests';
import {
  VARIABLE_ADD_LABEL,
  VARIABLE_PLACES_NOT_READ,
} from '@velmora/core/settings/variables/variable-words';
import { useVariablePlaces } from '@velmora/hooks/settings/variables/use-variable-places';
import { Button } from '@velmora/ui/button/button';
import { useState } from 'react';
import { VariableFormModal } from './variable-form-modal';

/** The 變數 tab: the plain values that workflows read by their names. */
export function VariablesTab() {
  // A new Variable must be given a place, so its button and its form wait for this data. An edit
  // can do with an empty list, because its place is fixed.
  const places = useVariablePlaces();
  // The edit form is keyed by `address`, so a change from one Variable to another mounts a new
  // form instead of keeping the old draft.
  const [dialog, setDialog] = useState<VariableEdit | 'new' | null>(null);
  const close = () => setDialog(null);

  return (
    <div className="space-y-4">
      <div className="flex items-center justify-end gap-3">
        <Button disabled={!places.data} onClick={() => setDialog('new')}>
          {VARIABLE_ADD_LABEL}
        </Button>
      </div>
      <ListTable
        address={VARIABLE_LIST_ADDRESS}
        alsoNeeds={readOf(places, VARIABLE_PLACES_NOT_READ)}
        onAct={(call) => {
          // An action that is not an edit gives nothing here, and the dialog stays as it is.
          const edit = variableDialogOf(call);
          if (edit) setDialog(edit);
        }}
      />
      {dialog === 'new' && places.data && (
        <VariableFormModal places={places.data.data} editing={null} onClose={close} />
      )}
      {dialog !== null && dialog !== 'new' && (
        <VariableFormModal
          key={dialog.address}
          places={places.data?.data ?? []}
          editing={dialog}
          onClose={close}
        />
      )}
    </div>
  );
}
