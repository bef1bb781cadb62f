import { createStore, type StoreApi } from 'zustand/vanilla';

/** What keeps the synced rows from this device, and what only its owner can mend. */
export interface DeviceTroubles {
  /** Since when nothing could be written to this computer's storage, or null. It is full most of the time. */
  storageFailedAt: number | null;
  /** In milliseconds, or null. The sync service's tokens have then ended before they come. */
  clockIsFastBy: number | null;
}

export type DeviceTroublesStore = StoreApi<DeviceTroubles>;

export const createDeviceTroubles = (): DeviceTroublesStore =>
  createStore<DeviceTroubles>()(() => ({ storageFailedAt: null, clockIsFastBy: null }));
