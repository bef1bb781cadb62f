import { useState } from 'react';
import { useLatest } from '../shared/use-latest';
import { useIsMounted } from '../shared/use-is-mounted';

export interface SettledClose {
  /** The function `settle` of the Custom Link. */
  settle(): Promise<boolean>;
  /** Called if the site has refused the link. The dialog stays open and must show the reason. */
  onRefused(): void;
  onClose(): void;
}

/**
 * Closes a dialog that saves a Custom Link while the person is typing. It waits for the save. If the person closes it
 * again meanwhile, it closes at once, even if the site does not respond.
 */
export function useCloseOnceSettled(parts: SettledClose): () => void {
  const latest = useLatest(parts);
  const isMounted = useIsMounted();
  const [close] = useState(() => {
    let isWaiting = false;
    return async () => {
      if (isWaiting) return latest.read().onClose();
      isWaiting = true;
      const mayClose = await latest.read().settle();
      isWaiting = false;
      if (!mayClose) latest.read().onRefused();
      else if (isMounted()) latest.read().onClose();
    };
  });
  return () => void close();
}
