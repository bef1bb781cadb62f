/** For a request that must not reject: a failure goes to the console, and `fallback` is returned. */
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
