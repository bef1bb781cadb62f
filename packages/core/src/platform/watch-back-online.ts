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
