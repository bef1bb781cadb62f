import type { MadeEditFile } from '@velmora/core/media-editor/image-editor/edit-file-endpoints';
import { pictureEditFileName } from '@velmora/core/media-editor/image-editor/edit-file-words';
import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import { newImageLayer } from '@velmora/core/media-editor/image-editor/image-layer-rules';
import { layerToStorage } from '@velmora/core/media-editor/image-editor/stored-layer';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { EditFileList } from './edit-file-list';
import type { EditFilePersistence } from './edit-file-persistence';
import type { EditorHistoryState } from './editor-history';
import type { ImageEditorStore } from './image-editor-state';

/** What `openPictureInEditor` needs. */
export interface PictureOpening {
  editor: ImageEditorStore;
  list: EditFileList;
  history: Pick<EditorHistoryState, 'initialize'>;
  persistence: Pick<EditFilePersistence, 'replaceCanvas'>;
  timers?: Pick<Timers, 'now'>;
}

/**
 * 「編輯圖片」: opens a picture as a new design with its own size. Waits until the first canvas is open, the person has
 * decided about a stored draft, and the current canvas is saved. Returns false if the person stays with the current
 * canvas, or closes the editor before. Rejects if no design can be created.
 */
export async function openPictureInEditor(
  { editor, list, history, persistence, timers = systemTimers }: PictureOpening,
  { url, width, height, zoom }: Size & { url: string; zoom: number },
): Promise<boolean> {
  const canvas = { width, height };
  const name = pictureEditFileName(new Date(timers.now()).toISOString());
  const made: MadeEditFile[] = [];

  const prepare = async () => {
    const file = made[0] ?? (await list.getState().create(name));
    if (!file) throw new Error('Failed to create design');
    made[0] = file;
    return () => {
      const { setFile, loadSnapshot, setZoom, snapshot } = editor.getState();
      setFile(file);
      const layer = newImageLayer(url, canvas, canvas);
      loadSnapshot({ canvas, layers: [layerToStorage(layer)] });
      setZoom(zoom);
      // Undo must not lead to the empty version that the site has created.
      history.initialize(snapshot(), null);
    };
  };
  const isOpened = await persistence.replaceCanvas(prepare, { leavesDesign: true });
  // If the picture was not opened after all, delete the design that was just created for it.
  if (!isOpened) for (const { id } of made) void list.getState().remove(id);
  return isOpened;
}
