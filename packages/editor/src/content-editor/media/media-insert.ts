import type { Editor } from '@tiptap/core';
import { uploadRefusalWords, type UploadWatch } from '@velmora/core/media-editor/asset/asset-uploads';
import { isDrawnPicture } from '@velmora/core/media-file/picture-file-kinds';
import { addUploadMark, removeUploadMark, setUploadMarkPercent } from '../../nodes/upload-marks';
import type { PickedEntry } from '../editor-adapter';
import { holdBlockPlace, insertBlocksNow } from './block-place';
import { blockOf } from './media-blocks';
import { reasonOf, type MediaContext } from './media-context';

/** With one upload at a time, twenty photos would take too long; all at once would overload the site. */
const UPLOAD_AT_ONCE = 3;

export interface MediaInsert {
  /** Uploads files and inserts their blocks in the given order. Returns false for an empty list. */
  insertFiles(files: readonly File[]): boolean;
  /** Handles the change event of a file input. */
  insertPicked(event: { target: EventTarget | null }): void;
  insertUploaded(entries: readonly PickedEntry[]): void;
}

export function createMediaInsert(context: MediaContext): MediaInsert {
  let markCount = 0;

  function insertFiles(files: readonly File[]): boolean {
    if (files.length === 0) return false;
    const editor = context.liveEditor();
    if (editor) void runPick(editor, [...files]);
    return true;
  }

  async function runPick(editor: Editor, waiting: File[]): Promise<void> {
    const closing = new AbortController();
    const { signal } = closing;
    const stop = () => closing.abort();
    editor.on('destroy', stop);
    const place = holdBlockPlace(editor);
    const entries: PickedEntry[] = [];

    while (waiting.length > 0 && !signal.aborted) {
      const batch = waiting.splice(0, UPLOAD_AT_ONCE).map((file) => {
        const id = `upload-${(markCount += 1)}`;
        addUploadMark(editor, id, file.name, place.id);
        const onProgress = (percent: number) => setUploadMarkPercent(editor, id, percent);
        return { id, uploaded: upload(file, { signal, onProgress }) };
      });
      // Awaited in the order of the files, so that a small picture is not inserted before a larger one that precedes
      // it.
      for (const { id, uploaded } of batch) {
        const entry = await uploaded;
        const block = blockOf(entry);
        if (block) await place.insert(block);
        removeUploadMark(editor, id);
        entries.push(entry);
      }
    }
    editor.off('destroy', stop);
    place.release();
    if (!signal.aborted) tellFailures(entries);
  }

  async function upload(file: File, watch: UploadWatch): Promise<PickedEntry> {
    try {
      return isDrawnPicture(file)
        ? { kind: 'picture', src: await context.uploadPicture(file, watch) }
        : { kind: 'file', file: await context.adapter().uploadFile(file, watch) };
    } catch (failure) {
      const { name, type, size } = file;
      context.log('could not upload a file', { name, type, size, reason: reasonOf(failure) });
      return { kind: 'failed', name, words: uploadRefusalWords(failure) };
    }
  }

  function tellFailures(entries: readonly PickedEntry[]): void {
    const failed = entries.filter((entry) => entry.kind === 'failed');
    const unexplained = failed.filter(({ words }) => !words).length;
    if (unexplained > 0) {
      context.tell(
        `有 ${unexplained} 個檔案沒有上傳成功`,
        '可能是檔案太大，或是網路斷了。請再選一次那幾個檔案。',
      );
    }
    for (const words of new Set(failed.map((entry) => entry.words))) if (words) context.tell(words, '');
  }

  return {
    insertFiles,

    insertPicked({ target }) {
      if (!(target instanceof HTMLInputElement)) return;
      insertFiles([...(target.files ?? [])]);
      // Otherwise, choosing the same files again would not cause a change event.
      target.value = '';
    },

    insertUploaded(entries) {
      const editor = context.liveEditor();
      if (!editor) return;
      for (const entry of entries) {
        if (entry.kind === 'failed') context.log('could not upload a file', { name: entry.name });
      }
      insertBlocksNow(
        editor,
        entries.flatMap((entry) => blockOf(entry) ?? []),
      );
      tellFailures(entries);
    },
  };
}
