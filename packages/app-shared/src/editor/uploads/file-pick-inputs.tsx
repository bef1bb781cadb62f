/*
 * Renders two file inputs that stay hidden and are reached through the caller's refs. Both take
 * several files and report to the same handler, which can tell them apart by the event's target;
 * only the picture input limits the kinds offered.
 */
import { IMAGE_FILE_ACCEPT } from '@velmora/core/media-file/picture-file-kinds';
import type { ChangeEvent, RefObject } from 'react';

export interface FilePickInputsProps {
  imageInput: RefObject<HTMLInputElement | null>;
  fileInput: RefObject<HTMLInputElement | null>;
  onInputChange(event: ChangeEvent<HTMLInputElement>): void;
}

/** The two hidden inputs that open the system's file chooser. */
export function FilePickInputs({ imageInput, fileInput, onInputChange }: FilePickInputsProps) {
  return (
    <>
      <input
        ref={imageInput}
        type="file"
        multiple
        hidden
        accept={IMAGE_FILE_ACCEPT}
        onChange={onInputChange}
      />
      <input ref={fileInput} type="file" multiple hidden onChange={onInputChange} />
    </>
  );
}
