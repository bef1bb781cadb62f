import { holdsSameData } from '@velmora/core/value/holds-same-data';
import {
  canSaveVariable,
  type VariableDraft,
  variableDraftMessages,
  variableDraftOf,
  type VariableEdit,
  variableEditDraftOf,
} from '@velmora/core/settings/variables/variable-draft';
import {
  NO_VARIABLE_ERRORS,
  variableErrorsOf,
  variableSaveFailureOf,
} from '@velmora/core/settings/variables/variable-failures';
import type { VariablePlace } from '@velmora/core/settings/variables/variable-requests';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { useState } from 'react';
import { useDialogSave } from '../../form/use-dialog-save';
import { useVariableSave } from './use-variable-save';

export interface VariableFormInput {
  places: readonly VariablePlace[];
  /** Null for a new variable. */
  editing: VariableEdit | null;
  onClose(): void;
  /** Called if a save is refused after the form was closed. */
  onRefusedLate?(words: string): void;
}

/** The form of a variable. Mount it again for another variable. */
export function useVariableForm({ places, editing, onClose, onRefusedLate }: VariableFormInput) {
  const [opened] = useState(() => (editing ? variableEditDraftOf(editing) : variableDraftOf(places)));
  const [draft, setDraft] = useState(opened);
  const { mutateAsync } = useVariableSave();
  const { saving, refusal, save } = useDialogSave({
    onClose,
    onRefusedLate: (late) => onRefusedLate?.(lateRefusalOf(draft.name, variableSaveFailureOf(late, editing))),
  });
  const { fields, failure } = refusal ? variableErrorsOf(refusal, editing) : NO_VARIABLE_ERRORS;
  // After a refusal, the places are read again, and the selected one may no longer exist.
  const isPlaceOffered = editing !== null || places.some(({ value }) => value === draft.place);
  const maySave = !saving && isPlaceOffered && canSaveVariable(draft, { creating: editing === null });

  return {
    draft,
    unsaved: !holdsSameData(draft, opened),
    edit(change: Partial<VariableDraft>) {
      if (!saving) setDraft((held) => ({ ...held, ...change }));
    },
    errors: { fields: { ...fields, ...variableDraftMessages(draft) }, failure },
    maySave,
    saving,
    submit() {
      if (maySave) void save(() => mutateAsync({ draft, editing }));
    },
  };
}
