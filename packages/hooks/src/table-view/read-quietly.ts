/** Waits for a read and ignores its failure. Used for lists that can stay as they are. */
export const readQuietly = async (read: () => Promise<unknown>): Promise<void> => {
  await read().catch(() => {});
};
