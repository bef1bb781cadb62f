import { hasSameCanvas, isDraftNewerThanSite } from '@velmora/core/media-editor/image-editor/edit-file-draft';
import {
  createEditFile,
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
import type { KeptCanvas } from './kept-canvas';

/**
 * - "gone": the design no longer exists, and the next save makes a new one.
 * - "asking": the site has another version than the one edited here, and the person is asked which to keep.
 */
export type SaveEnd = 'saved' | 'gone' | 'asking' | 'failed';

export interface EditFileSaveParts {
  http: HttpClient;
  editor: ImageEditorStore;
  notify: Notify;
  canvas: KeptCanvas;
  drafts: DraftKeeper;
}

/** Sends the canvas as it stands to its design, or makes a design of it. Only one save may run at a time. */
export function createEditFileSave({ http, editor, notify, canvas, drafts }: EditFileSaveParts) {
  /** What was sent by a save whose response was lost. The site may hold it as a version that is unknown here. */
  let lost: EditorData | null = null;

  /** Each refusal is said once, until a save goes through. */
  let saidWords: string | null = null;

  const sayRefusal = (error: unknown) => {
    const words = saveRefusalWords(error);
    if (words === null || words === saidWords) return;
    notify(words, 'error');
    saidWords = words;
  };

  /** Asks whether another version came in between. Returns why the save may not go, or null. */
  const stopBySite = async (id: string): Promise<Exclude<SaveEnd, 'saved'> | null> => {
    const file = await readEditFile(http, id);
    const state = editor.getState();
    const onSite = file.editor_data;
    if (!onSite) {
      state.dropFile();
      return 'gone';
    }
    const data = state.snapshot();
    const isOverSite = isDraftNewerThanSite(
      { fileId: id, siteVersionId: state.siteVersionId, unsaved: true },
      { id, currentVersionId: file.current_version_id },
    );
    if (isOverSite || hasSameCanvas(data, onSite) || (lost && hasSameCanvas(lost, onSite))) {
      state.takeFile(file);
      return null;
    }
    state.askAboutDraft({ draft: data, site: { ...file, editor_data: onSite } });
    return 'asking';
  };

  return async (): Promise<SaveEnd> => {
    const { currentFileId: id, siteVersionId, siteUnchecked, draftQuestion } = editor.getState();
    if (draftQuestion) return 'asking';
    let sentData: EditorData | null = null;
    try {
      // A site that tells of no versions cannot say whether another one came in between.
      const isAsked = id !== null && (siteVersionId !== null || siteUnchecked);
      const stop = isAsked ? await stopBySite(id) : null;
      if (stop) return stop;

      const state = editor.getState();
      const sent = canvasOf(state);
      const data = state.snapshot();
      sentData = data;
      const file =
        id === null
          ? await createEditFile(http, { editor_data: data, client_key: drafts.keyOfNewFile() })
          : await updateEditFile(http, id, { editor_data: data });
      drafts.forgetNewFileKey();
      state.takeFile(file);
      canvas.markSaved(sent);
      drafts.write();
      saidWords = null;
      lost = null;
      return 'saved';
    } catch (error) {
      if (sentData && mayHaveBeenDone(error)) lost = sentData;
      console.error('Failed to save to server:', error);
      if (id !== null && isEditFileGone(error)) {
        editor.getState().dropFile();
        return 'gone';
      }
      sayRefusal(error);
      return 'failed';
    }
  };
}
