/**
 * A listener for `animationstart` that lets every animation that never ends stand still. Otherwise a single spinner or
 * skeleton would keep a tenth of a core busy for as long as it shows.
 */
export function pauseEndlessAnimations({ target }: Event): void {
  for (const motion of (target as Element).getAnimations({ subtree: true })) {
    if (motion.effect?.getTiming().iterations === Infinity) motion.pause();
  }
}
