/*
 * Holds which design is open, which of its versions is shown and which site version the canvas is
 * based on, next to the save flags. The shown and the base version move together, except that
 * showVersion changes only the shown one. Saving reads this state to choose between creating and
 * updating a design.
 */
import { canvasOf, holdsCanvas } from './held-canvas';
import type { EditFileSlice, GetEditor, ImageEditorState, SetEditor } from './image-editor-state';

export function createEditFileSlice(set: SetEditor, get: GetEditor): EditFileSlice {
  /** The state after opening the design. If it is another one, everything about the previous design is cleared. */
  const holding = (id: string): Partial<ImageEditorState> =>
    id === get().currentFileId
      ? {}
      : {
          currentFileId: id,
          currentVersionId: null,
          siteVersionId: null,
          siteUnchecked: false,
          draftQuestion: null,
        };

  return {
    currentFileId: null,
    versions: [],
    currentVersionId: null,
    siteVersionId: null,
    siteUnchecked: false,
    draftQuestion: null,
    isSaving: false,
    isInitialized: false,
    autoSavePaused: false,
    loadedFromSite: null,

    setFile({ id, versions, current_version_id: version }) {
      // The resets come first, so that a version in the response overrides them. For the same
      // design, a response without versions or version keeps the known ones.
      set({
        ...holding(id),
        ...(versions && { versions }),
        ...(version && { currentVersionId: version, siteVersionId: version, siteUnchecked: false }),
      });
    },
    setFileOfDraft(id, baseVersionId) {
      // The unchecked mark makes the next save read the site first, even if no base version is
      // known.
      set({
        ...holding(id),
        siteUnchecked: true,
        ...(baseVersionId && { currentVersionId: baseVersionId, siteVersionId: baseVersionId }),
      });
    },
    askAboutDraft(draftQuestion) {
      // Drops a question about a design that is no longer open.
      if (draftQuestion.site.id === get().currentFileId) set({ draftQuestion });
    },
    endDraftQuestion: () => set({ draftQuestion: null }),
    detachFile: () => set({ currentFileId: null, siteUnchecked: false, draftQuestion: null }),
    setCurrentVersionId: (id) => set({ currentVersionId: id, siteVersionId: id, siteUnchecked: false }),
    showVersion: (currentVersionId) => set({ currentVersionId }),
    setVersions: (versions) => set({ versions }),
    pauseAutoSave: (autoSavePaused) => set({ autoSavePaused }),
    markSaving: (isSaving) => set({ isSaving }),
    markInitialized: () => set({ isInitialized: true }),
    loadSaved(data) {
      // Must run first, because the canvas is remembered from the state that it leaves.
      get().loadSnapshot(data);
      set({ loadedFromSite: canvasOf(get()) });
    },
  };
}

/** Whether the canvas is unchanged since it was loaded from the site. Saving it would only add an equal version. */
export function isAsLoadedFromSite(state: ImageEditorState): boolean {
  return holdsCanvas(state, state.loadedFromSite);
}
