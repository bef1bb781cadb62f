import { isAsLoadedFromSite } from './edit-file-slice';
import { canvasOf, type HeldCanvas, holdsCanvas } from './held-canvas';
import type { ImageEditorStore } from './image-editor-state';

export type CanvasSaveState = ReturnType<typeof createCanvasSaveState>;

/** Knows whether the site has saved what the editor shows. */
export function createCanvasSaveState(editor: ImageEditorStore) {
  let lastSaved: HeldCanvas | null = null;
  /** A canvas that need not be saved: an empty new one, or that of a design that the person has deleted. */
  let notWorthSaving: HeldCanvas | null = null;

  /** Whether the canvas has changes that the site does not have. */
  const hasUnsavedWork = () => {
    const state = editor.getState();
    if (holdsCanvas(state, notWorthSaving)) return false;
    const isOnSite = isAsLoadedFromSite(state) || holdsCanvas(state, lastSaved);
    return state.currentFileId === null || !isOnSite;
  };
  /** After an undo, the editor may show another version than the one with which the site opens the design. */
  const showsOtherVersion = () => {
    const { currentFileId, currentVersionId, siteVersionId } = editor.getState();
    return currentFileId !== null && currentVersionId !== siteVersionId;
  };

  return {
    hasUnsavedWork,
    showsOtherVersion,
    /** Whether the editor would show something else at the next start if it only read the design from the site. */
    isUnsaved: () => hasUnsavedWork() || showsOtherVersion(),
    markSaved: (sent: HeldCanvas) => void (lastSaved = sent),
    markNotWorthSaving: () => void (notWorthSaving = canvasOf(editor.getState())),
  };
}
