/** The system's code of a failure, such as "ENOENT". */
export const errorCodeOf = (error: unknown) => (error as NodeJS.ErrnoException | null)?.code;

/** Whether a path failed because nothing is there. A path that goes on below a file names nothing either. */
export const isMissing = (error: unknown) =>
  errorCodeOf(error) === 'ENOENT' || errorCodeOf(error) === 'ENOTDIR';

/** For `catch`: a missing file becomes null, and every other failure goes on. */
export function nullIfMissing(error: unknown): null {
  if (isMissing(error)) return null;
  throw error;
}
