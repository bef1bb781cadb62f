import { isRetryable } from '@velmora/core/http/is-retryable';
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
import type { SavedEditFile } from '@velmora/core/media-editor/image-editor/edit-file-endpoints';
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
 * - "refused": the canvas is only worth sending again once it has changed.
 * - "failed": the same canvas may be saved later.
 */
export type SaveEnd = 'saved' | 'gone' | 'asking' | 'refused' | 'failed';

export interface EditFileSaveParts {
  http: HttpClient;
  editor: ImageEditorStore;
  notify: Notify;
  saveState: CanvasSaveState;
  drafts: DraftKeeper;
}

/** Saves the current canvas to its design, or creates a design from it. Only one save may run at a time. */
export function createEditFileSave({ http, editor, notify, saveState, drafts }: EditFileSaveParts) {
  /** The canvas that was sent last. The site may have stored it as a version that is not known here. */
  let sentLast: EditorData | null = null;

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
    if (editsSiteVersion || hasSameCanvas(data, onSite) || (sentLast && hasSameCanvas(sentLast, onSite))) {
      state.setFile(file);
      return null;
    }
    state.askAboutDraft({ draft: null, site: { ...file, editor_data: onSite } });
    return 'asking';
  };

  /** If an earlier attempt got no response, the site may have created the design. Then that one is updated. */
  async function createFrom(data: EditorData) {
    const earlier = drafts.knownFiles();
    const made = earlier && (await findMadeDesign(http, { editor_data: data }, earlier));
    if (made) return updateEditFile(http, made.data.id, { editor_data: data });
    return createEditFile(http, { editor_data: data }, drafts.rememberFiles);
  }

  /** If the response leaves out the version that the save has made, the design is read, unless it has changed since. */
  async function withVersion(saved: SavedEditFile, data: EditorData): Promise<SavedEditFile> {
    if (saved.current_version_id !== null && saved.versions !== null) return saved;
    const file = await readEditFile(http, saved.id).catch(() => null);
    return file?.editor_data && hasSameCanvas(file.editor_data, data) ? file : saved;
  }

  return async (): Promise<SaveEnd> => {
    const { currentFileId: id, siteVersionId, siteUnchecked, draftQuestion } = editor.getState();
    if (draftQuestion) return 'asking';
    try {
      // If no versions are known, it cannot be checked whether there is a newer one.
      const mustCheck = id !== null && (siteVersionId !== null || siteUnchecked);
      const stop = mustCheck ? await reasonNotToSave(id) : null;
      if (stop) return stop;

      const state = editor.getState();
      const sent = canvasOf(state);
      const data = state.snapshot();
      sentLast = data;
      const file =
        id === null ? await createFrom(data) : await updateEditFile(http, id, { editor_data: data });
      drafts.forgetKnownFiles();
      state.setFile(await withVersion(file, data));
      saveState.markSaved(sent);
      drafts.write();
      shownRefusal = null;
      return 'saved';
    } catch (error) {
      logError('Failed to save to server:', error);
      if (id !== null && isEditFileGone(error)) {
        editor.getState().detachFile();
        return 'gone';
      }
      sayRefusal(error);
      return isRetryable(error) ? 'failed' : 'refused';
    }
  };
}
