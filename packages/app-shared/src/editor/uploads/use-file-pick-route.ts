/*
 * Opens a source of files for the wanted kind and hands the result to the editor's media. The
 * host's picker comes before the asset picker, and without either one a file input is clicked.
 * Both pickers answer later, so their routes look up the media only then, while the inputs report
 * through `onInputChange`.
 */
import type { NamedBlob } from '@velmora/core/platform/platform-interfaces';
import type { MediaInsert } from '@velmora/editor/content-editor/media/media-insert';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useCallback, useRef } from 'react';
import type { AskPicker, PickFiles, PickKind } from './editor-pick';

export interface FilePickRouteOptions {
  pickFiles?: PickFiles;
  askPicker?: AskPicker;
  media: MediaInsert;
  editable: boolean;
}

/** Decides what 上傳圖片 and 上傳檔案 open: the host's own picker, the asset picker or the file chooser. */
export function useFilePickRoute(options: FilePickRouteOptions) {
  const { read: latest } = useLatest(options);
  const imageInput = useRef<HTMLInputElement>(null);
  const fileInput = useRef<HTMLInputElement>(null);

  const open = useCallback(
    (kind: PickKind) => {
      const { pickFiles, askPicker } = latest();
      // The body may have become read-only while the picker was open.
      const insert = () => (latest().editable ? latest().media : null);
      // Nobody awaits `open`, so a picker that fails is only logged here and nothing is inserted.
      if (pickFiles) deviceRoute(pickFiles, kind, insert).catch(warnOf);
      else if (askPicker) assetPickerRoute(askPicker, kind, insert).catch(warnOf);
      else (kind === 'picture' ? imageInput : fileInput).current?.click();
    },
    [latest],
  );
  return { open, imageInput, fileInput, onInputChange: options.media.insertPicked };
}

async function deviceRoute(
  pickFiles: PickFiles,
  kind: PickKind,
  insert: () => MediaInsert | null,
): Promise<void> {
  const entries = await pickFiles(kind);
  insert()?.insertUploaded(entries);
}

async function assetPickerRoute(
  askPicker: AskPicker,
  kind: PickKind,
  insert: () => MediaInsert | null,
): Promise<void> {
  const answer = await askPicker(kind);
  // Picked entries are inserted as already uploaded, whereas chosen files go the way of new files.
  // With no answer, the body stays as it is.
  if (answer?.kind === 'picked') insert()?.insertUploaded(answer.entries);
  if (answer?.kind === 'files') insert()?.insertFiles(answer.files.map(fileOf));
}

function fileOf(chosen: NamedBlob): File {
  // A host may return a blob that only has a name. The new `File` keeps its name and type.
  return chosen instanceof File ? chosen : new File([chosen], chosen.name, { type: chosen.type });
}

function warnOf(error: unknown): void {
  console.warn('[editor] the files could not be picked:', error);
}
