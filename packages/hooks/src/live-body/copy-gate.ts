import type { BodyDelivery } from './body-delivery';
import type { LateClaim } from './late-claim';

export interface CopyGateParts {
  delivery: Pick<BodyDelivery, 'copyMayFollow' | 'cannotWait' | 'whenDelivered'>;
  lateClaim: Pick<LateClaim, 'isOwed' | 'make'>;
  /** Brings in what other windows have written. Rejects when that is not to be had now. */
  catchUp(): Promise<void>;
  /** False while the editor holds less than the body, or this window may not write it. */
  mayWriteBody(): boolean;
  /** Saves the copy that waits. */
  save(): void;
}

/** Returns the question that is asked before each Cached Copy: may it be saved now? */
export function createCopyGate({ delivery, lateClaim, catchUp, mayWriteBody, save }: CopyGateParts) {
  let isHeld = false;

  return async (): Promise<boolean> => {
    if (!mayWriteBody()) return false;
    if (lateClaim.isOwed() && (await delivery.copyMayFollow()) && !delivery.cannotWait())
      await lateClaim.make();
    if (await delivery.copyMayFollow()) {
      if (!delivery.cannotWait()) await catchUp();
      return true;
    }
    if (!isHeld) {
      isHeld = true;
      delivery.whenDelivered(() => {
        isHeld = false;
        save();
      });
    }
    return false;
  };
}
