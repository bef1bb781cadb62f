import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useMemo } from 'react';
import { DownloadOptionsDialog } from '../../download/download-options-dialog';
import { useEditor } from '../editor-context';
import type { PictureExports } from '../use-picture-exports';

export interface PictureDownloadProps extends Pick<PictureExports, 'drawPicture'> {
  open: boolean;
  onClose(): void;
}

/** The dialog 下載 for the whole canvas. */
export function PictureDownload({ open, drawPicture, onClose }: PictureDownloadProps) {
  const { store } = useEditor();
  const size = useImageEditorStore(store, ({ canvasSize }) => canvasSize);
  // A running upload may still add a layer. While the dialog is closed, dragging a layer renders nothing here.
  const layers = useImageEditorStore(store, (state) => (open ? state.layers : null));
  const latestDraw = useLatest(drawPicture);
  // The same `source` object means the same picture, which is then drawn only once for its file size and its download.
  const source = useMemo(
    () => ({ kind: 'drawn', draw: () => latestDraw.read()(), size, layers }) as const,
    [latestDraw, size, layers],
  );
  return <DownloadOptionsDialog open={open} source={source} filename="image-edit.png" onClose={onClose} />;
}
