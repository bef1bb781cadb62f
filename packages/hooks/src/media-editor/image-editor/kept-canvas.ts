import { isAsLoadedFromSite } from './edit-file-slice';
import { canvasOf, type HeldCanvas, holdsCanvas } from './held-canvas';
import type { ImageEditorStore } from './image-editor-state';

export type KeptCanvas = ReturnType<typeof createKeptCanvas>;

/** Knows whether the site has what the editor shows. */
export function createKeptCanvas(editor: ImageEditorStore) {
  let lastSaved: HeldCanvas | null = null;
  /** A new canvas that nobody drew on, or what is left of a design that the person deleted. */
  let worthless: HeldCanvas | null = null;

  /** Whether the canvas holds work that the site lacks. */
  const hasWork = () => {
    const state = editor.getState();
    if (holdsCanvas(state, worthless)) return false;
    const isOnSite = isAsLoadedFromSite(state) || holdsCanvas(state, lastSaved);
    return state.currentFileId === null || !isOnSite;
  };
  /** After a step back the editor may show a version other than the one at which the site opens the design. */
  const showsOtherVersion = () => {
    const { currentFileId, currentVersionId, siteVersionId } = editor.getState();
    return currentFileId !== null && currentVersionId !== siteVersionId;
  };

  return {
    hasWork,
    showsOtherVersion,
    /** Whether the next start would open something else if it asked the site alone. */
    isUnsaved: () => hasWork() || showsOtherVersion(),
    markSaved: (sent: HeldCanvas) => void (lastSaved = sent),
    markWorthless: () => void (worthless = canvasOf(editor.getState())),
  };
}
