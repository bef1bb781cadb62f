import { useState } from 'react';
import { useLatest } from '../shared/use-latest';
import { useOnPage } from '../shared/use-on-page';

export interface SettledClose {
  /** The `settle` of the box's Custom Link. */
  settle(): Promise<boolean>;
  /** The site refused the link: the box stays open, and is to show why. */
  onRefused(): void;
  onClose(): void;
}

/**
 * The close of a box that saves a Custom Link as it is typed. It waits for that save. Asking again meanwhile closes at
 * once, so a silent site traps nobody.
 */
export function useCloseOnceSettled(parts: SettledClose): () => void {
  const latest = useLatest(parts);
  const isOnPage = useOnPage();
  const [close] = useState(() => {
    let isWaiting = false;
    return async () => {
      if (isWaiting) return latest.read().onClose();
      isWaiting = true;
      const mayClose = await latest.read().settle();
      isWaiting = false;
      if (!mayClose) latest.read().onRefused();
      else if (isOnPage()) latest.read().onClose();
    };
  });
  return () => void close();
}
