import { logError } from '@velmora/core/http/log-error';
import { hasSameCanvas, isDraftNewerThanSite } from '@velmora/core/media-editor/image-editor/edit-file-draft';
import {
  createEditFile,
  findMadeDesign,
  isEditFileGone,
  readEditFile,
  saveRefusalWords,
  updateEditFile,
} from '@velmora/core/media-editor/image-editor/edit-file-requests';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import type { EditorData } from '@velmora/core/media-editor/image-editor/layer';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Notify } from '../frame/media-editor-notify';
import type { DraftKeeper } from './draft-keeper';
import { canvasOf } from './held-canvas';
import type { ImageEditorStore } from './image-editor-state';
import type { CanvasSaveState } from './canvas-save-state';

/**
 * How a save has ended.
 * - "gone": the design no longer exists, and the next save creates a new one.
 * - "asking": the site has another version than the one edited here, and the person is asked which to keep.
 */
export type SaveEnd = 'saved' | 'gone' | 'asking' | 'failed';

export interface EditFileSaveParts {
  http: HttpClient;
  editor: ImageEditorStore;
  notify: Notify;
  saveState: CanvasSaveState;
  drafts: DraftKeeper;
}

/** Saves the current canvas to its design, or creates a design from it. Only one save may run at a time. */
export function createEditFileSave({ http, editor, notify, saveState, drafts }: EditFileSaveParts) {
  /** The canvas of a save whose response was lost. The site may have stored it as a version that is not known here. */
  let lost: EditorData | null = null;

  /** The last refusal that was shown. It is not repeated until a save has succeeded. */
  let shownRefusal: string | null = null;

  const sayRefusal = (error: unknown) => {
    const words = saveRefusalWords(error);
    if (words === null || words === shownRefusal) return;
    notify(words, 'error');
    shownRefusal = words;
  };

  /** Checks whether the site has a newer version. Returns why the canvas must not be saved, or null. */
  const reasonNotToSave = async (id: string): Promise<Exclude<SaveEnd, 'saved'> | null> => {
    const file = await readEditFile(http, id);
    const state = editor.getState();
    const onSite = file.editor_data;
    if (!onSite) {
      state.detachFile();
      return 'gone';
    }
    const data = state.snapshot();
    const editsSiteVersion = isDraftNewerThanSite(
      { fileId: id, siteVersionId: state.siteVersionId, unsaved: true },
      { id, currentVersionId: file.current_version_id },
    );
    if (editsSiteVersion || hasSameCanvas(data, onSite) || (lost && hasSameCanvas(lost, onSite))) {
      state.setFile(file);
      return null;
    }
    state.askAboutDraft({ draft: data, site: { ...file, editor_data: onSite } });
    return 'asking';
  };

  /** If an earlier try got no response, its design may be there, and is then changed. */
  async function createFrom(data: EditorData) {
    const earlier = drafts.knownFiles();
    const made = earlier && (await findMadeDesign(http, { editor_data: data }, earlier));
    if (made) return updateEditFile(http, made.data.id, { editor_data: data });
    return createEditFile(http, { editor_data: data }, drafts.rememberFiles);
  }

  return async (): Promise<SaveEnd> => {
    const { currentFileId: id, siteVersionId, siteUnchecked, draftQuestion } = editor.getState();
    if (draftQuestion) return 'asking';
    let sentData: EditorData | null = null;
    try {
      // If no versions are known, it cannot be checked whether there is a newer one.
      const mustCheck = id !== null && (siteVersionId !== null || siteUnchecked);
      const stop = mustCheck ? await reasonNotToSave(id) : null;
      if (stop) return stop;

      const state = editor.getState();
      const sent = canvasOf(state);
      const data = state.snapshot();
      sentData = data;
      const file =
        id === null ? await createFrom(data) : await updateEditFile(http, id, { editor_data: data });
      drafts.forgetKnownFiles();
      state.setFile(file);
      saveState.markSaved(sent);
      drafts.write();
      shownRefusal = null;
      lost = null;
      return 'saved';
    } catch (error) {
      if (sentData && mayHaveBeenDone(error)) lost = sentData;
      logError('Failed to save to server:', error);
      if (id !== null && isEditFileGone(error)) {
        editor.getState().detachFile();
        return 'gone';
      }
      sayRefusal(error);
      return 'failed';
    }
  };
}
