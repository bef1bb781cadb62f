import { type FileHandle, lstat, mkdir, open } from 'node:fs/promises';
import { dirname, extname } from 'node:path';
import { errorCodeOf, nullIfMissing } from '../../files/file-errors';
import { removeWhenFree, renameWhenFree } from '../../files/when-free';
import { isFileAt } from '../places/is-open-at';

export const PART_ENDING = '.part';

/** The two forms of one file's path. */
export interface RecordingPaths {
  /** The path relative to the folder, as in the request. */
  readonly path: string;
  /** The path in the file system. */
  readonly filePath: string;
  /** Whether an open file is the recording's `.part` file, and its path was not replaced with a link. */
  isPartFile(file: FileHandle): Promise<boolean>;
}

export type SavedRecording =
  | { readonly ok: true; readonly path: string; readonly bytes: number }
  /** The message tells where the recorded part was saved. */
  | { readonly ok: false; readonly message: string };

/** The `.part` file to which a recording is written. It only gets its final name when it is complete. */
export interface RecordingFile {
  /**
   * Writes pieces in the order of the calls. After an error, no further piece is written, and `onFailure` is called
   * once.
   */
  append(bytes: Uint8Array, onFailure: () => void): void;
  /** Never fails. An empty file is deleted. */
  save(): Promise<SavedRecording>;
  /** Never fails. */
  discard(): Promise<void>;
}

export interface RecordingFiles {
  /**
   * Creates a new file. Returns null if anything already exists at the path, even a link, because opening that could
   * empty another file. Throws if the new file is not `isInPlace`.
   */
  create(
    path: string,
    isInPlace: (file: FileHandle) => Promise<boolean>,
  ): Promise<Pick<FileHandle, 'appendFile' | 'close'> | null>;
  exists(path: string): Promise<boolean>;
  rename(from: string, to: string): Promise<void>;
  remove(path: string): Promise<void>;
}

export const COMPUTER_RECORDING_FILES: RecordingFiles = {
  async create(path, isInPlace) {
    await mkdir(dirname(path), { recursive: true });
    // Windows follows a link with a missing target even if it is asked to create a new file.
    if (await COMPUTER_RECORDING_FILES.exists(path)) return null;
    const file = await open(path, 'wx').catch((error: unknown) => {
      if (errorCodeOf(error) === 'EEXIST') return null;
      throw error;
    });
    if (!file || (await isInPlace(file))) return file;
    if (await isFileAt(file, path)) await removeWhenFree(path);
    await file.close();
    throw new Error('The folder was moved while the recording began.');
  },
  exists: async (path) => (await lstat(path).catch(nullIfMissing)) !== null,
  rename: (from, to) => renameWhenFree(from, to),
  remove: (path) => removeWhenFree(path),
};

/** Returns null if the `.part` file's name is already used, and throws if the file cannot be created. */
export async function createRecordingFile(
  files: RecordingFiles,
  asked: RecordingPaths,
): Promise<RecordingFile | null> {
  const partPath = asked.filePath + PART_ENDING;
  const file = await files.create(partPath, asked.isPartFile);
  if (!file) return null;

  let writes = Promise.resolve();
  let written = 0;
  let failure: { error: unknown } | undefined;

  const noteFailure = (line: string) => (error: unknown) => {
    console.warn(`[ScreenRecordings] ${line}`, error);
    failure ??= { error };
  };
  const close = () => writes.then(() => file.close()).catch(noteFailure('the file did not close'));
  const remove = () => files.remove(partPath).catch(() => {});

  return {
    append(bytes, onFailure) {
      writes = writes.then(async () => {
        if (failure) return;
        try {
          await file.appendFile(bytes);
          written += bytes.length;
        } catch (error) {
          noteFailure('a piece was not written')(error);
          onFailure();
        }
      });
    },

    async save() {
      await close();
      if (!failure && written === 0) {
        await remove();
        return { ok: true, path: asked.path, bytes: 0 };
      }
      if (!failure) {
        const path = await renameToFreeName(files, partPath, asked).catch(
          noteFailure('the file was not saved'),
        );
        if (typeof path === 'string') return { ok: true, path, bytes: written };
      }
      const cause = errorCodeOf(failure?.error) ?? 'an unknown error';
      return {
        ok: false,
        message: `The recording was not saved (${cause}). What was written is in ${asked.path}.part.`,
      };
    },

    discard: () => close().then(remove),
  };
}

/** Another file may have been written at the path while the recording ran. That file is kept. */
async function renameToFreeName(
  files: RecordingFiles,
  partPath: string,
  asked: RecordingPaths,
): Promise<string> {
  let number = 1;
  while (await files.exists(numbered(asked.filePath, number))) number += 1;
  await files.rename(partPath, numbered(asked.filePath, number));
  return numbered(asked.path, number);
}

function numbered(path: string, number: number): string {
  if (number === 1) return path;
  const extension = extname(path);
  return `${path.slice(0, path.length - extension.length)}-${number}${extension}`;
}
