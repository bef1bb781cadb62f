/** Runs a request that must not reject. On a failure it logs the error and returns `fallback`. */
export async function loggingFailure<Answer, Fallback>(
  words: string,
  fallback: Fallback,
  request: () => Promise<Answer>,
): Promise<Answer | Fallback> {
  try {
    return await request();
  } catch (error) {
    console.error(words, error);
    return fallback;
  }
}
