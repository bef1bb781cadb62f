import { useStore } from 'zustand';
import type { BoxPart } from './box-part';
import { useBoxSave, type BoxSave } from './box-save';
import type { ViewDelete } from './view-delete';

interface ViewBoxParts {
  save: BoxSave;
  parts: readonly BoxPart[];
}

/** The state for the frame of a view's settings. Later changes of the arguments are ignored. */
export function useViewBoxState({ save, parts }: ViewBoxParts, { removal }: { removal: ViewDelete }) {
  const { dirty, canSave, isEditable, saving, shownError } = useBoxSave(save, parts);
  const { deleting, error } = useStore(removal);
  return {
    canSave: canSave && !deleting,
    isEditable,
    saving,
    shownError: shownError || error,
    deleting,
    dirty,
  };
}
