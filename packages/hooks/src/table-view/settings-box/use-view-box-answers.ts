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

/** What the frame of a view's settings draws. The box and its stores are those of the first draw. */
export function useViewBoxAnswers({ save, parts }: ViewBoxParts, { removal, live }: ViewBoxStores) {
  const { dirty, canSave, drawn, saving, shownError } = useBoxSave(save, parts);
  const { deleting, error } = useStore(removal);
  const isNew = useStore(live, ({ view }) => view === null);
  return {
    canSave: canSave && !deleting,
    drawn,
    saving,
    shownError: shownError || error,
    /** A new view is being made. Its page must hear of it, so the box cannot be closed. */
    closeHeld: saving && isNew,
    deleting,
    dirty,
  };
}
