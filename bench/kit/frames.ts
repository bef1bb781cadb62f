/** Runs in a page. Resolves once it has drawn so many frames. */
export async function frames(count: number): Promise<void> {
  for (let at = 0; at < count; at++) {
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
  }
}
