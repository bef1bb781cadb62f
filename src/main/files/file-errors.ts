/** The system's code for an error, such as "ENOENT". */
export const errorCodeOf = (error: unknown) => (error as NodeJS.ErrnoException | null)?.code;

/**
 * Whether an operation failed because nothing exists at the path. That includes a path that treats a file as a
 * folder.
 */
export const isMissing = (error: unknown) =>
  errorCodeOf(error) === 'ENOENT' || errorCodeOf(error) === 'ENOTDIR';

/** For `catch`: returns null for a missing file, and throws every other error again. */
export function nullIfMissing(error: unknown): null {
  if (isMissing(error)) return null;
  throw error;
}
