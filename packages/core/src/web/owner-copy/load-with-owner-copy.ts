import { isNetworkFailure } from '../../http/request-failures';
import type { OwnerCopy } from './owner-copy';

export type LoadedWithCopy<Value> =
  | { kind: 'loaded'; value: Value; fromCopy: boolean }
  | { kind: 'unavailable' };

export interface OwnerCopyLoad<Value> {
  load(): Promise<Value>;
  copy: OwnerCopy<Value>;
  /** The person signed in, or null when nobody is known. */
  ownerId: string | null;
  connectivity: { isOnline(): boolean };
}

/** Reads an answer of the site and keeps it, or reads the kept one while no server answers. */
export async function loadWithOwnerCopy<Value>(given: OwnerCopyLoad<Value>): Promise<LoadedWithCopy<Value>> {
  const { load, copy, ownerId, connectivity } = given;
  if (connectivity.isOnline()) {
    // Begun before anything is read, so that a clear during the load drops it.
    const keep = ownerId === null ? null : copy.beginWrite(ownerId);
    try {
      const value = await load();
      // Nobody waits for the device to write.
      keep?.(value).catch(() => {});
      return { kind: 'loaded', value, fromCopy: false };
    } catch (error) {
      if (!isNetworkFailure(error)) throw error;
    }
  }

  const value = ownerId === null ? null : await copy.read(ownerId);
  return value === null ? { kind: 'unavailable' } : { kind: 'loaded', value, fromCopy: true };
}
