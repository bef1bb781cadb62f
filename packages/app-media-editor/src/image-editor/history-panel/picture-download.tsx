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

/** 下載 of the whole canvas. */
export function PictureDownload({ open, drawPicture, onClose }: PictureDownloadProps) {
  const { store } = useEditor();
  const size = useImageEditorStore(store, ({ canvasSize }) => canvasSize);
  // An upload may still add a layer. While the dialog is shut, nothing is drawn again for a layer that is dragged.
  const layers = useImageEditorStore(store, (state) => (open ? state.layers : null));
  const latestDraw = useLatest(drawPicture);
  // The same source stands for the same picture, which is then drawn once for its size in bytes and its download.
  const source = useMemo(
    () => ({ kind: 'drawn', draw: () => latestDraw.read()(), size, layers }) as const,
    [latestDraw, size, layers],
  );
  return <DownloadOptionsDialog open={open} source={source} filename="image-edit.png" onClose={onClose} />;
}
