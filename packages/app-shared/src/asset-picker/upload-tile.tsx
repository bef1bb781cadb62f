/*
 * Passes a press on a visible button to a hidden file input, and hands the chosen files to
 * `onChosen` as a plain array.
 */
import { Icon } from '@velmora/ui/button/icon';
import { useRef } from 'react';

export interface UploadTileProps {
  label: string;
  /**
   * Browsers treat this as a suggestion, and the user can still choose other types, so `onChosen`
   * must not rely on it.
   */
  accept: string;
  disabled: boolean;
  onChosen(files: File[]): void;
}

/** The dashed square that opens the computer's file chooser. */
export function UploadTile({ label, accept, disabled, onChosen }: UploadTileProps) {
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <button
        type="button"
        disabled={disabled}
        onClick={() => chooser.current?.click()}
        className="flex aspect-square min-w-0 cursor-pointer flex-col items-center justify-center gap-2 rounded-md border border-dashed border-edge text-xs text-muted transition-colors not-disabled:hover:border-primary not-disabled:hover:bg-surface-hover not-disabled:hover:text-ink disabled:cursor-not-allowed disabled:opacity-50"
      >
        <Icon name="upload" className="text-xl" />
        {label}
      </button>
      <input
        ref={chooser}
        type="file"
        hidden
        multiple
        accept={accept}
        onChange={({ currentTarget }) => {
          // The files are copied out first, because the reset below empties the input's own list.
          const files = [...(currentTarget.files ?? [])];
          // Otherwise the browser would report no change if the same file is picked again.
          currentTarget.value = '';
          onChosen(files);
        }}
      />
    </>
  );
}
