/*
 * Shows a square button that stands in for a hidden file input: a click on it opens the browser's
 * chooser, and the file picked there goes to `onPick`. The parent does the upload and reports it
 * through `isUploading`, which locks the button.
 */
import { EDITOR_PICTURE_ACCEPT } from '@velmora/core/media-editor/media-file-kinds';
import { useRef } from 'react';
import { EditorIcon } from '../parts/editor-icon';

export interface UploadTileProps {
  isUploading: boolean;
  onPick(file: File): void;
}

export function UploadTile({ isUploading, onPick }: UploadTileProps) {
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <button
        type="button"
        disabled={isUploading}
        onClick={() => chooser.current?.click()}
        className="flex aspect-square cursor-pointer flex-col items-center justify-center gap-1 rounded-md border border-dashed border-edge text-xs text-muted transition-colors not-disabled:hover:bg-surface-hover not-disabled:hover:text-ink disabled:cursor-not-allowed disabled:opacity-60"
      >
        <EditorIcon name="plus" />
        {isUploading ? '上傳中...' : '上傳新圖片'}
      </button>
      <input
        ref={chooser}
        type="file"
        data-test="picture-chooser"
        hidden
        accept={EDITOR_PICTURE_ACCEPT}
        onChange={({ currentTarget }) => {
          // The file is taken out before the value is reset, because the reset also empties the
          // input's file list.
          const [file] = currentTarget.files ?? [];
          // Otherwise the browser would report no change if the same file is picked again.
          currentTarget.value = '';
          // An empty selection leaves `file` undefined and calls nothing.
          if (file) onPick(file);
        }}
      />
    </>
  );
}
