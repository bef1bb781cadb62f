import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useMemo } from 'react';
import { DownloadOptionsDialog } from '../../modals/download-options-dialog';
import { useEditor } from '../editor-context';
import type { PictureExports } from '../use-picture-exports';

export interface PictureDownloadProps extends Pick<PictureExports, 'drawPicture'> {
  open: boolean;
  onClose(): void;
}

/** 下載 of the whole canvas. */
export function PictureDownload({ open, drawPicture, onClose }: PictureDownloadProps) {
  const size = useImageEditorStore(useEditor().store, ({ canvasSize }) => canvasSize);
  const latestDraw = useLatest(drawPicture);
  // A new source would be drawn again for its size in bytes.
  const source = useMemo(
    () => ({ kind: 'drawn', draw: () => latestDraw.read()(), size }) as const,
    [latestDraw, size],
  );
  return <DownloadOptionsDialog open={open} source={source} filename="image-edit.png" onClose={onClose} />;
}
