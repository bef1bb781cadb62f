import { logError } from '@velmora/core/http/log-error';

/**
 * Returns the files that a card sends as data URLs, in the same order. Rejects with a message that names the file if
 * one cannot be read.
 */
export function preparedFiles(
  files: readonly File[],
  toDataUrl: (file: File) => Promise<string>,
): Promise<string[]> {
  return Promise.all(
    files.map((file) =>
      toDataUrl(file).catch((error: unknown) => {
        logError('Failed to prepare a file for generating:', error);
        throw new Error(`無法讀取「${file.name}」，請移除它再試一次`, { cause: error });
      }),
    ),
  );
}
