/** Waits until nothing on the page fades or slides any more. A spinner never ends, so it is not waited for. */
export async function animationsEnded(): Promise<void> {
  const ending = document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations !== Infinity);
  await Promise.allSettled(ending.map(({ finished }) => finished));
}
