/*
 * Takes the address of a waiting picture from the frame store, reads the size of the picture,
 * opens it in the editor at a fitting zoom, and then clears the address so that it is not opened
 * again. The address outlives the component, so an opening that was cut short can be repeated at
 * the next mount.
 */
import { logError } from '@velmora/core/http/log-error';
import { fittedZoom } from '@velmora/core/media-editor/image-editor/canvas-size';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { usePendingImageForEditor } from '@velmora/hooks/media-editor/frame/use-frame-state';
import { keepPictureOfDesign } from '@velmora/hooks/media-editor/image-editor/keep-pictures';
import { openPictureInEditor } from '@velmora/hooks/media-editor/image-editor/open-picture';
import { useMediaFiles } from '@velmora/hooks/media-file/use-media-files';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { useEffect } from 'react';
import { readPictureSize } from '../picture/read-picture-size';
import type { Editor } from './editor-context';

/** Opens the picture for which 「編輯圖片」 was pressed in another tab. Returns whether one is being opened. */
export function useOpenPendingPicture({ store, persistence, history, editFiles }: Editor): boolean {
  const { frame, http, assets, notify } = useMediaEditor().stores;
  const url = usePendingImageForEditor(frame);
  const mediaFiles = useMediaFiles();
  const isMounted = useIsMounted();

  const open = async (held: string): Promise<boolean> => {
    if (!persistence || !history || !editFiles) return false;
    const size = await readPictureSize(mediaFiles, { kind: 'stored', url: held });
    if (!size) throw new Error('Failed to load image');
    // Reading the size takes time. If the editor is gone by then, `false` leaves the address in
    // the frame.
    if (!isMounted()) return false;
    const isOpened = await openPictureInEditor(
      { editor: store, list: editFiles, history: history.getState(), persistence },
      { url: held, ...size, zoom: fittedZoom(innerWidth, innerHeight, size.width, size.height) },
    );
    if (isOpened) void keepPictureOfDesign({ http, assets }, held);
    return isOpened;
  };
  // The effect calls the newest `open` without depending on it, so a new render does not start a
  // second opening.
  const latestOpen = useLatest(open);

  useEffect(() => {
    if (url === null) return;
    const opening = latestOpen
      .read()(url)
      .catch((error: unknown) => {
        logError('Failed to load pending image:', error);
        // The editor still shows the previous design, which could be mistaken for the picture.
        if (isMounted()) notify('載入圖片失敗', 'error');
        // A failure counts as not opened. While the editor is mounted, the address is still
        // cleared below, so a broken picture is not tried again.
        return false;
      });
    void opening.then((isOpened) => {
      // Another picture may have been requested meanwhile. Comparing the addresses keeps that
      // request from being cleared.
      const { pendingImageForEditor, clearImageForEditor } = frame.getState();
      // If the person left the editor too early, the picture is kept and opened the next time.
      if (pendingImageForEditor === url && (isOpened || isMounted())) clearImageForEditor();
    });
  }, [url, frame, notify, latestOpen, isMounted]);

  return url !== null && history !== null && editFiles !== null;
}
