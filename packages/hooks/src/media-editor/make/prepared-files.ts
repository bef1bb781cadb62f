import { unreadFileWords } from '@velmora/core/media-editor/make-failure-words';

/** The files of a make as data URLs, in their order. Rejects with words that name the one that cannot be read. */
export function preparedFiles(
  files: readonly File[],
  toDataAddress: (file: File) => Promise<string>,
): Promise<string[]> {
  return Promise.all(
    files.map((file) =>
      toDataAddress(file).catch((error: unknown) => {
        console.error('Failed to prepare a file for a make:', error);
        throw new Error(unreadFileWords(file.name), { cause: error });
      }),
    ),
  );
}
