import type { BodyDelivery } from './body-delivery';
import type { LateClaim } from './late-claim';

export interface CopyGateParts {
  delivery: Pick<BodyDelivery, 'copyMayFollow' | 'cannotWait' | 'whenDelivered'>;
  lateClaim: Pick<LateClaim, 'isPlanned' | 'make'>;
  /** Reads what other windows have written. Rejects if that is not possible now. */
  catchUp(): Promise<void>;
  /** False if the editor does not have the whole body, or if this window may not change it. */
  mayWriteBody(): boolean;
  /** Saves the waiting copy. */
  save(): void;
}

/** Returns the function that is called before each save of the Cached Copy and decides whether it may be saved. */
export function createCopyGate({ delivery, lateClaim, catchUp, mayWriteBody, save }: CopyGateParts) {
  let isHeld = false;

  return async (): Promise<boolean> => {
    if (!mayWriteBody()) return false;
    if (lateClaim.isPlanned() && (await delivery.copyMayFollow()) && !delivery.cannotWait())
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
