/** For a list that may stay as it was when it cannot be read again. */
export const readQuietly = async (read: () => Promise<unknown>): Promise<void> => {
  await read().catch(() => {});
};
