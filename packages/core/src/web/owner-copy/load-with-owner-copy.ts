import { failedInGap } from '../../http/request-failures';
import type { OwnerCopy } from './owner-copy';

export type LoadedWithCopy<Value> =
  | { kind: 'loaded'; value: Value; fromCopy: boolean }
  | { kind: 'unavailable' };

export interface OwnerCopyLoad<Value> {
  load(): Promise<Value>;
  copy: OwnerCopy<Value>;
  /** The signed-in person, or null if unknown. */
  ownerId: string | null;
  connectivity: { isOnline(): boolean };
}

/** Loads a value from the site and stores a copy. If the site cannot be reached, returns the stored copy. */
export async function loadWithOwnerCopy<Value>(given: OwnerCopyLoad<Value>): Promise<LoadedWithCopy<Value>> {
  const { load, copy, ownerId, connectivity } = given;
  if (connectivity.isOnline()) {
    // Begins the write before the value is loaded, so that a clear in between cancels it.
    const keep = ownerId === null ? null : copy.beginWrite(ownerId);
    try {
      const value = await load();
      // Nothing waits until the copy is stored.
      keep?.(value).catch(() => {});
      return { kind: 'loaded', value, fromCopy: false };
    } catch (error) {
      if (!failedInGap(error)) throw error;
    }
  }

  const value = ownerId === null ? null : await copy.read(ownerId);
  return value === null ? { kind: 'unavailable' } : { kind: 'loaded', value, fromCopy: true };
}
