/**
 * Waits for a read and ignores its failure. Used for lists that can stay as they are. Resolves to whether it succeeded.
 */
export const readQuietly = (read: () => Promise<unknown>): Promise<boolean> =>
  read().then(
    () => true,
    () => false,
  );
