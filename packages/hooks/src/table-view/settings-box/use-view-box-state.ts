import { useStore } from 'zustand';
import type { BoxPart } from './box-part';
import { useBoxSave, type BoxSave } from './box-save';
import type { ReadableStore, ViewBoxLive } from './view-box-basis';
import type { ViewDelete } from './view-delete';

interface ViewBoxParts {
  save: BoxSave;
  parts: readonly BoxPart[];
}

interface ViewBoxStores {
  removal: ViewDelete;
  live: ReadableStore<ViewBoxLive>;
}

/** The state for the frame of a view's settings. Later changes of the dialog and its stores are ignored. */
export function useViewBoxState({ save, parts }: ViewBoxParts, { removal, live }: ViewBoxStores) {
  const { dirty, canSave, isEditable, saving, shownError } = useBoxSave(save, parts);
  const { deleting, error } = useStore(removal);
  const isNew = useStore(live, ({ view }) => view === null);
  return {
    canSave: canSave && !deleting,
    isEditable,
    saving,
    shownError: shownError || error,
    /** A dialog cannot be closed while its new view is being created, because the page must be told about the view. */
    closeHeld: saving && isNew,
    deleting,
    dirty,
  };
}
