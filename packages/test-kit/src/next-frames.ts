const nextFrame = () => new Promise((drawn) => requestAnimationFrame(drawn));

/**
 * Waits until what has just begun would have shown: timers of no length, moves of the focus, watchers of size and
 * sight. For a check that nothing happens.
 */
export async function nextFrames(): Promise<void> {
  for (let frame = 0; frame < 3; frame++) await nextFrame();
  await new Promise((ended) => setTimeout(ended));
}
