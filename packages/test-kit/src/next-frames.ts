const nextFrame = () => new Promise((drawn) => requestAnimationFrame(drawn));

/**
 * Waits long enough for timers without a delay, focus changes, and resize and intersection observers to take effect.
 * Call it before checking that nothing has happened.
 */
export async function nextFrames(): Promise<void> {
  for (let frame = 0; frame < 3; frame++) await nextFrame();
  await new Promise((ended) => setTimeout(ended));
}
