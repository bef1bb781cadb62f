import type { Connectivity } from './platform-interfaces';

/** Calls `onBack` each time the connection returns. The answer stops the watch. */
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
