import type { EditFileSlice, GetEditor, ImageEditorState, SetEditor } from './image-editor-state';

export function createEditFileSlice(set: SetEditor, get: GetEditor): EditFileSlice {
  /** A question is about the design that was open when it was asked. */
  const holding = (id: string): Partial<ImageEditorState> =>
    id === get().currentFileId ? {} : { currentFileId: id, siteUnchecked: false, draftQuestion: null };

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

    takeFile({ id, versions, current_version_id: version }) {
      set({
        ...holding(id),
        ...(versions && { versions }),
        ...(version && { currentVersionId: version, siteVersionId: version, siteUnchecked: false }),
      });
    },
    takeFileOfDraft(id, keptOnVersionId) {
      set({
        ...holding(id),
        siteUnchecked: true,
        ...(keptOnVersionId && { currentVersionId: keptOnVersionId, siteVersionId: keptOnVersionId }),
      });
    },
    askAboutDraft(draftQuestion) {
      if (draftQuestion.fileId === get().currentFileId) set({ draftQuestion });
    },
    endDraftQuestion: () => set({ draftQuestion: null }),
    dropFile: () => set({ currentFileId: null, siteUnchecked: false, draftQuestion: null }),
    setCurrentVersionId: (id) => set({ currentVersionId: id, siteVersionId: id, siteUnchecked: false }),
    showVersion: (currentVersionId) => set({ currentVersionId }),
    setVersions: (versions) => set({ versions }),
    pauseAutoSave: (autoSavePaused) => set({ autoSavePaused }),
    markSaving: (isSaving) => set({ isSaving }),
    markInitialized: () => set({ isInitialized: true }),
    loadSaved(data) {
      get().loadSnapshot(data);
      const { layers, canvasSize } = get();
      set({ loadedFromSite: { layers, canvasSize } });
    },
  };
}

/** While this is so, a save would only add a version that is equal to the one before. */
export function isAsLoadedFromSite({ loadedFromSite, layers, canvasSize }: ImageEditorState): boolean {
  return loadedFromSite?.layers === layers && loadedFromSite.canvasSize === canvasSize;
}
