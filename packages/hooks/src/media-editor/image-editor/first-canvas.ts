import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import {
  draftOrSite,
  type EditFileDraft,
  hasSameCanvas,
} from '@velmora/core/media-editor/image-editor/edit-file-draft';
import { isEditFileGone, readEditFile } from '@velmora/core/media-editor/image-editor/edit-file-requests';
import type { EditorData } from '@velmora/core/media-editor/image-editor/layer';
import type { DraftKeeper } from './draft-keeper';
import type { ImageEditorStore } from './image-editor-state';
import type { CanvasSaveState } from './canvas-save-state';

export interface FirstCanvasParts {
  http: HttpClient;
  editor: ImageEditorStore;
  saveState: CanvasSaveState;
  drafts: Pick<DraftKeeper, 'read'>;
  /** Shows a canvas of the site, and reports it to the listeners. */
  showSavedCanvas(data: EditorData): void;
  tellLoaded(data: EditorData, editOver?: string | null): void;
  /** Cancels the save of changes that have not been sent. */
  cancelSave(): void;
}

/**
 * Opens the design that the person edited last on this device. If the stored draft has later edits, it is shown instead
 * of the site's version. If the site has a newer version too, the person is asked which to keep. Without a design,
 * shows the draft or an empty canvas.
 */
export function createFirstCanvas({
  http,
  editor,
  saveState,
  drafts,
  showSavedCanvas,
  tellLoaded,
  cancelSave,
}: FirstCanvasParts): (isCurrent: () => boolean) => Promise<void> {
  return async (isCurrent) => {
    const draft = drafts.read();
    const end = draft?.fileId ? await openFileOf(draft, draft.fileId, isCurrent) : 'gone';
    if (end === 'stopped') return;
    if (end === 'unreachable') showDraftOffline(draft!);
    if (end === 'gone') {
      if (draft) editor.getState().loadSnapshot(draft.data);
      tellLoaded(editor.getState().snapshot(), null);
    }
    if (!draft?.fileId) {
      // A new design is only created at the next change.
      cancelSave();
      if (!draft?.unsaved) saveState.markNotWorthSaving();
    }
    editor.getState().markInitialized();
  };

  async function openFileOf(
    draft: EditFileDraft,
    id: string,
    isCurrent: () => boolean,
  ): Promise<'loaded' | 'stopped' | 'gone' | 'unreachable'> {
    const { setFile, detachFile, loadSnapshot, askAboutDraft } = editor.getState();
    setFile({ id });
    try {
      const file = await readEditFile(http, id);
      if (!isCurrent()) return 'stopped';
      const data = file.editor_data;
      if (!data) {
        logError('Failed to load from server:', `the design ${id} holds no canvas`);
        detachFile();
        return 'gone';
      }
      setFile(file);

      const outcome = draftOrSite(draft, id, { currentVersionId: file.current_version_id });
      if (outcome === 'draft') {
        // Undo then shows the site's version.
        tellLoaded(data);
        loadSnapshot(draft.data);
        return 'loaded';
      }
      showSavedCanvas(data);
      if (outcome === 'question' && !hasSameCanvas(draft.data, data)) {
        askAboutDraft({ draft: draft.data, site: { ...file, editor_data: data } });
      }
      return 'loaded';
    } catch (error) {
      if (!isCurrent()) return 'stopped';
      logError('Failed to load from server:', error);
      detachFile();
      return isEditFileGone(error) ? 'gone' : 'unreachable';
    }
  }

  /** Shows the draft while the site cannot be reached. The first save checks whether the site has a newer version. */
  function showDraftOffline({ fileId, siteVersionId, unsaved, data }: EditFileDraft): void {
    editor.getState().setFileOfDraft(fileId!, siteVersionId);
    if (!unsaved) return showSavedCanvas(data);
    editor.getState().loadSnapshot(data);
    tellLoaded(data, siteVersionId);
  }
}
