/** Runs in a page. Resolves after this number of frames. */
export async function frames(count: number): Promise<void> {
  for (let at = 0; at < count; at++) {
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
  }
}
