/** The system's code for an error, such as "ENOENT". */
export const errorCodeOf = (error: unknown) => (error as NodeJS.ErrnoException | null)?.code;

/**
 * Whether an operation failed because nothing exists at the path. That includes a path that treats a file as a
 * folder, and links that only lead to each other.
 */
export const isMissing = (error: unknown) =>
  ['ENOENT', 'ENOTDIR', 'ELOOP'].includes(errorCodeOf(error) ?? '');

/** For `catch`: returns null for a missing file, and throws every other error again. */
export function nullIfMissing(error: unknown): null {
  if (isMissing(error)) return null;
  throw error;
}
