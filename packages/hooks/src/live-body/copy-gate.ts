import type { BodyDelivery } from './body-delivery';
import type { LateClaim } from './late-claim';

export interface CopyGateParts {
  delivery: Pick<BodyDelivery, 'copyMayFollow' | 'cannotWait' | 'whenDelivered'>;
  lateClaim: Pick<LateClaim, 'isOwed' | 'make'>;
  /** False while the editor holds less than the body, or this window may not write it. */
  mayWriteBody(): boolean;
  /** Reads the body anew if a copy of it still waits, and saves that. */
  saveAnew(): void;
}

/** Returns the question that is asked before each Cached Copy: may it be saved now? */
export function createCopyGate({ delivery, lateClaim, mayWriteBody, saveAnew }: CopyGateParts) {
  let isHeld = false;

  return async (): Promise<boolean> => {
    if (!mayWriteBody()) return false;
    if (lateClaim.isOwed() && (await delivery.copyMayFollow()) && !delivery.cannotWait())
      await lateClaim.make();
    if (await delivery.copyMayFollow()) return true;
    if (!isHeld) {
      isHeld = true;
      delivery.whenDelivered(() => {
        isHeld = false;
        // The held copy lacks what other windows wrote during the wait, and would replace theirs.
        saveAnew();
      });
    }
    return false;
  };
}
