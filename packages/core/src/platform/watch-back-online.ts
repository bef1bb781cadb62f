import type { Connectivity } from './platform-interfaces';

/** Calls `onBack` each time the connection returns. Returns the function that stops it. */
export function watchBackOnline(
  connectivity: Pick<Connectivity, 'isOnline' | 'subscribe'>,
  onBack: () => void,
): () => void {
  let wasOnline = connectivity.isOnline();
  return connectivity.subscribe((online) => {
    const isBack = online && !wasOnline;
    wasOnline = online;
    if (isBack) onBack();
  });
}

/** Resolves as soon as there is a connection. */
export async function untilOnline(connectivity: Pick<Connectivity, 'isOnline' | 'subscribe'>): Promise<void> {
  if (connectivity.isOnline()) return;
  await new Promise<void>((resolve) => {
    const stop = watchBackOnline(connectivity, () => {
      stop();
      resolve();
    });
  });
}
